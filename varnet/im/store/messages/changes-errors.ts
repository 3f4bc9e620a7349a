import { toast } from '../../../shared/widgets/toast';

const SECONDS = 3;

/** Says why a message wasn't changed, and that it wasn't. */
export function showChangeError(content: string): false {
  toast.error({ content, duration: SECONDS });
  return false;
}
