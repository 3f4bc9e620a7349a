import clientRecord from '../../../shared/app-config';

/** The kind of device that this client is, as the server names it beside each participant. */
export const DEVICE = clientRecord.dev_type;
