/*
 * Holds parameters in the state under the app's id until they are cleared or their time is up;
 * reading them doesn't remove them.
 */
import { action } from 'mobx';
import type { MainInfoState } from './state';

const HANDOVER_MS = 10_000;

type Params = Record<string, unknown>;

/**
 * Parameters for an app that already runs. The app fetches them itself; after 10 s they are
 * dropped.
 */
export function handedParams(state: MainInfoState) {
  const clearH5AppTransParam = action('清理暂存的H5APP透传参数', (appId: string) => {
    const { [appId]: _, ...others } = state.h5appTransParams;
    state.h5appTransParams = others;
  });

  return {
    clearH5AppTransParam,

    readH5AppTransParam: action(
      '读取暂存的H5APP透传参数',
      (appId: string): Params | undefined => state.h5appTransParams[appId],
    ),

    handOver: action((appId: string, params: Params) => {
      // The copy is an object of its own, by which the timer knows its hand-over. If newer
      // parameters arrive after 6 s, the first timer finds another object and leaves them.
      const waiting = { ...params };
      state.h5appTransParams = { ...state.h5appTransParams, [appId]: waiting };
      setTimeout(() => {
        if (state.h5appTransParams[appId] === waiting) clearH5AppTransParam(appId);
      }, HANDOVER_MS);
    }),
  };
}

export type HandedParams = ReturnType<typeof handedParams>;
