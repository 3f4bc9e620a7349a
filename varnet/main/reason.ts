import { type Rec, record, text } from '../shared/read';

/** Why a request failed, in the server's words. */
export const reasonOf = ({ err_msg, res }: Rec): string =>
  text(err_msg) || text(record(res).err_msg) || '';

/** The server didn't answer: codes of the connection itself are negative. */
export const isUnreached = ({ err_code, res }: Rec): boolean =>
  Number(err_code ?? record(res).err_code) < 0;
