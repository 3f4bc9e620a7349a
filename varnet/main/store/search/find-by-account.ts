import { isLost } from '../../../shared/answers/answer';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { io } from '../../io';

const OWN_HITS = 10;
const OTHER_HITS = 5;

const withAccount = (account: string, hits: unknown): Rec | undefined =>
  list(hits)
    .map(record)
    .find((hit) => text(hit.account) === account);

/** The person with exactly this account, also one of another organisation. Without an answer, the record of that failure. */
export async function searchUserByAccount(account: string): Promise<Rec | undefined> {
  const contacts = await io.search.GoSearchContacts({
    dontReqAvatarUrl: true,
    keyword: account,
    from: 0,
    size: OWN_HITS,
  });
  const own = withAccount(account, record(contacts.datas).hits);
  if (own) {
    const { isOutter } = own;
    return { ...own, isExternalUser: isOutter, isOneCompany: isOutter === '1' ? '0' : '1' };
  }
  const others = await io.cloudContacts.GoSearchCorpsUser({ keyword: account, size: OTHER_HITS });
  const hits = list(others.datas).flatMap((organisation) => list(record(organisation).hits));
  const other = withAccount(account, hits);
  if (!other) return [contacts, others].find(isLost);
  const { is_external_user: isExternalUser, is_one_company: isOneCompany } = other;
  return { ...other, isExternalUser, isOneCompany };
}
