// On a desktop there are no adverts, no sharing and no statistics. For tests and for work on the
// screens they can be played, by the setting "simulate": a list of "ads" (or "ads-silent" and
// "ads-failing"), "sharing" and "statistics".
#pragma once

void SimulateVendors();
