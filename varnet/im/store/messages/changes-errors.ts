import { toast } from '../../../shared/widgets/toast';

const SECONDS = 3;

/** Tells the user why a message wasn't changed. Answers false, as its callers do then. */
export function showChangeError(content: string): false {
  toast.error({ content, duration: SECONDS });
  return false;
}
