/*
 * Turns the name of an operation and a result code into the text and the kind of message that a
 * user is shown. Each entry of `operations` is a function built by `tells`, which picks one of its
 * tellers by the code, and `reqErrorTable.error` finds the entry by name. Texts are fetched when a
 * teller runs, not when the table is built, so they come from whatever pack `getText` has by then.
 */
import ondrel from 'ondrel';
import { getText } from '../../lang';
import { table } from '../../values/read';

interface ErrorText {
  errMsg: string;
  /**
   * Names the method of `toast` that `show` calls with the text.
   */
  errStatus: 'success' | 'error';
}

/**
 * Tellers made by `success` and `error` ignore the code; those made by `tells` choose by it.
 */
type Teller = (code: string) => ErrorText;

/** A text of the loaded pack, or nothing: then nothing is shown. */
const success = (key: string) => (): ErrorText => ({
  errMsg: key && getText(key),
  errStatus: 'success',
});
const error =
  (key: string, fallback = '') =>
  (): ErrorText => ({ errMsg: getText(key, fallback), errStatus: 'error' });

/** What is said after a success, after any failure, and after some codes of their own. */
const tells =
  (done: Teller, failed: Teller, others: Record<string, Teller> = {}): Teller =>
  (code) =>
    (code === ondrel.SUCCESS ? done : (others[code] ?? failed))(code);

const silent = success('');
const isStarted = error('conference.error.isStart');

/**
 * `satisfies` checks the entries but keeps their names, from which `ErrType` is made; an
 * annotation as a record would widen it to any string. Example: `addGroupMember` with '10005009'
 * is told as a success, though the code isn't `ondrel.SUCCESS`, while another unlisted code gets
 * the failure text.
 */
const operations = {
  resetPwd: tells(
    success('loginResetPassword.success.ok'),
    error('loginResetPassword.error.setError'),
    { '10002005': error('changePassword.error.old') },
  ),
  createGroup: tells(silent, error('createGroup.error.createError')),
  editGroupTitle: tells(success('groupName.success.set'), error('groupName.error.set')),
  editGroupNotice: tells(success('groupNotice.success.set'), error('groupNotice.error.set')),
  setGroupAdmin: tells(
    success('groupSetAdmin.success.setSuccess'),
    error('groupSetAdmin.error.setError'),
  ),
  addGroupMember: tells(success('groupAddMember.success.add'), error('groupAddMember.error.add'), {
    // The group's owner has to approve first.
    '10005009': success('groupAddMember.success.wait'),
  }),
  setGroupMain: tells(
    success('groupSetMain.success.setSuccess'),
    error('groupSetMain.error.setError'),
  ),
  deleteGroupMember: tells(
    success('groupDeleteMember.success.setError'),
    error('groupDeleteMember.error.setError'),
  ),
  deleteGroup: tells(success('groupDelete.success.delete'), error('groupDelete.error.delete')),
  outGroup: tells(success('groupOut.success.out'), error('groupOut.error.out')),
  setGroupHistory: tells(silent, error('groupSetting.error.history')),
  setAtAll: tells(silent, error('groupSetting.error.atAll', '“@所有人”权限修改失败')),
  setPublic: tells(silent, error('groupSetting.error.public', '设置“公开群”失败')),
  setGroupJoinValidate: tells(silent, error('groupSetting.error.join')),
  getMessageReadStatus: tells(silent, error('messagePageBody.error.status')),
  outLogin: tells(silent, error('outLogin.error.outError')),
  getGroupInfo: tells(silent, error('groupDetails.error.get')),
  deleteFriends: tells(
    success('deleteFriends.success.delete'),
    error('deleteFriends.error.delete'),
  ),
  createConference: tells(silent, error('conference.error.create'), {
    '10004300': isStarted,
    '10004301': isStarted,
  }),
} satisfies Record<string, Teller>;

export type ErrType = keyof typeof operations;

const byType = table<Teller>(operations);
const netHint = error('error.netHint');
/** Results without an answer of the server. */
const NO_NETWORK = ['-3', '100'];

/** What to tell the user about the result of an operation. */
export const reqErrorTable = {
  ...operations,
  // The codes of `NO_NETWORK` come first, so an operation's own text for '-3' or '100' would not
  // be reached. This method follows the spread, so an operation must not be called `error`, or it
  // would be replaced here.
  error(code: string, errType: string): ErrorText | undefined {
    return NO_NETWORK.includes(code) ? netHint() : byType[errType]?.(code);
  },
};

export const hasErrorTexts = (errType = ''): boolean => errType in byType;
