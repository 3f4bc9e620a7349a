import type { AppSdk } from '../app-sdk';

/** What a mini-app is started with. */
export interface MiniAppStartParams {
  uid: unknown;
  cid: unknown;
  access_token: unknown;
  dev_type: unknown;
  client_ver: unknown;
  web_client: unknown;
  web_open: unknown;
  clientUmid: unknown;
  app_id: string;
  version_type: string;
  url: string;
  cachePath: string;
}

/** Creating one starts the mini-app at once, in a window of its own. */
export type MiniAppRuntime = new (appSdk: AppSdk, params: MiniAppStartParams) => unknown;

/** Absent while this build has no mini-app runtime. */
export const MiniApp: MiniAppRuntime | undefined = undefined;
