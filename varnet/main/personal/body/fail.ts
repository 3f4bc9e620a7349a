import { toast } from '../../../shared/widgets/toast';

const ERROR_SECONDS = 3;

export const fail = (content: string): void =>
  void toast.error({ content, duration: ERROR_SECONDS });
