import { loginText } from '../../../shared/page';
import { linkClicks } from './click';
import { openers } from './openers';
import { sidePanel } from './side-panel';
import type { AdditionalState } from './state';

export { isOurs, openable } from './address';
export { AdditionalState } from './state';

/** Opens what links lead to. The page has one listener for all of them. */
export function additionalActions({ additional }: { additional: AdditionalState }) {
  const panel = sidePanel(additional);
  const { openMsgUrl, openUrl, openUrlBeside, showFirstPage } = openers(panel);
  const onClickMsgLink = linkClicks(openMsgUrl);
  // Capturing, since dialogs stop the bubbling of their clicks.
  document.addEventListener('click', onClickMsgLink, true);
  let isStarted = false;
  return {
    ...panel,
    openMsgUrl,
    openUrl,
    openUrlBeside,
    onClickMsgLink,
    init(): void {
      panel.init();
      // The page may be ready before anybody has logged in.
      if (isStarted || !loginText('uid')) return;
      isStarted = true;
      showFirstPage();
    },
  };
}

export type AdditionalActions = ReturnType<typeof additionalActions>;
