import { companyConfig } from '../../../shared/page';
import { number } from '../../../shared/values/read';
import { MAX_PARTICIPANT_NUMBER } from '../../store/meetings/constants';

/** Most people of one meeting in this organisation. */
export const mostParticipants = (): number =>
  number(companyConfig().conference_conf?.max_user) || MAX_PARTICIPANT_NUMBER;
