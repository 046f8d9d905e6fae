#include "data/error.h"

#include <ibase.h>

bool DatabaseError::isConnectionLost() const
{
    switch (m_code) {
    case isc_network_error:
    case isc_connect_reject:
    case isc_net_read_err:
    case isc_net_write_err:
    case isc_lost_db_connection:
    case isc_att_shutdown:
    case isc_shutdown:
    case isc_bad_db_handle:
    case isc_unavailable: return true;
    default: return false;
    }
}
