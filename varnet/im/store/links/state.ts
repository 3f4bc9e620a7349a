import { guardState } from '../../../shared/state';

/** The panel beside the messages, which shows a web page. */
export interface SideIframe {
  readonly visible: boolean;
  readonly url: string;
  /** The page runs without being seen. */
  readonly hide?: boolean;
  readonly [field: string]: unknown;
}

export class AdditionalState {
  sideIframe: SideIframe = { visible: false, url: '' };

  constructor() {
    guardState(this);
  }
}
