import { EventEmitter } from 'node:events';
import type { HostResult } from '../../channel';
import { clientVersion } from '../../config';
import type { MainLogic } from '../../types';
import { isFields } from '../util/read';

export interface AppSdkEvents {
  userLogined: [];
  userLogout: [];
  sesListReady: [];
  appQuit: [];
}

/** The host API: what code of the host that isn't the main page can do with the logged-in client. */
export class AppSdk extends EventEmitter<AppSdkEvents> {
  readonly #main: MainLogic;

  constructor(main: MainLogic) {
    super();
    this.#main = main;
  }

  sendMsg2Web(type: string, data?: unknown): Promise<HostResult> {
    return this.#main.bridge.send(type, data);
  }

  async commonParams(wanted?: unknown): Promise<HostResult> {
    const answer = await this.sendMsg2Web('commonParams', wanted);
    if (isFields(answer.data)) answer.data.clientVer = clientVersion;
    return answer;
  }
}
