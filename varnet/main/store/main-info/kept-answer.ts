import { loginText } from '../../../shared/page';
import { pageDatabase } from '../../../shared/page-db';
import { type Rec, record } from '../../../shared/values/read';

/**
 * What the server has last told this user in this organisation. It counts until the server tells it anew, also after
 * a restart.
 */
export function keptAnswer(name: string) {
  const key = (): string => `${name}_${loginText('cid')}_${loginText('uid')}`;
  return {
    keep: (answer: Rec) => void pageDatabase().setAnyStore(key(), answer),

    /** Nothing, if nothing is kept or can be read. */
    async recall(): Promise<Rec | undefined> {
      const found = await pageDatabase().getAnyStore(key());
      return 'result' in found && found.result ? record(found.result.data) : undefined;
    },
  };
}
