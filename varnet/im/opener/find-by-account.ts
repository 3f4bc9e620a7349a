import { list, record, text } from '../../shared/read';
import { io } from '../store/io';

const OWN_HITS = 10;
const OTHER_HITS = 5;

const uidWith = (account: string, hits: unknown): string | undefined => {
  const hit = list(hits)
    .map(record)
    .find((one) => text(one.account) === account);
  return text(hit?.uid);
};

/** The id of the person with exactly this account, also of one in another organisation. */
export async function findByAccount(account: string): Promise<string | undefined> {
  const contacts = await io().search.GoSearchContacts({
    ...{ dontReqAvatarUrl: true, keyword: account, from: 0, size: OWN_HITS },
  });
  const own = uidWith(account, record(contacts.datas).hits);
  if (own) return own;
  const others = await io().cloudContacts.GoSearchCorpsUser({ keyword: account, size: OTHER_HITS });
  const hits = list(others.datas).flatMap((organisation) => list(record(organisation).hits));
  return uidWith(account, hits);
}
