import clientRecord from '../../../shared/app-config';

/** The type of this device, as the server writes it in each participant's `dev_type`. */
export const DEVICE = clientRecord.dev_type;
