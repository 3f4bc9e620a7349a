import type audit from './audit';
import type dispatch from './dispatch';
import type email from './email';
import type extra from './extra';
import type fileServer from './file-server';
import type group from './group';
import type im from './im';
import type log from './log';
import type manage from './manage';
import type meetingRoom from './meeting-room';
import type notice from './notice';
import type openPlatform from './open-platform';
import type search from './search';
import type sms from './sms';
import type task from './task';
import type worktable from './worktable';

interface Sites {
  audit: typeof audit;
  dispatch: typeof dispatch;
  email: typeof email;
  extra: typeof extra;
  fileServer: typeof fileServer;
  group: typeof group;
  im: typeof im;
  log: typeof log;
  manage: typeof manage;
  meetingRoom: typeof meetingRoom;
  notice: typeof notice;
  openPlatform: typeof openPlatform;
  search: typeof search;
  sms: typeof sms;
  task: typeof task;
  worktable: typeof worktable;
}

/** The names of a table's groups and of their members, as "group.member". */
type Members<Table> = {
  [Group in keyof Table & string]: `${Group}.${keyof Table[Group] & string}`;
}[keyof Table & string];

/** The key of an endpoint, such as "audit.tree.getDept". */
export type ApiKey = {
  [Site in keyof Sites]: `${Site}.${Members<Sites[Site]>}`;
}[keyof Sites];
