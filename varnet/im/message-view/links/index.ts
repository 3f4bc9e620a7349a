import { linkClicks } from './click';
import { openers } from './openers';
import { sidePanel } from './side-panel';
import type { AdditionalState } from './state';

export { isOurs, openable } from './address';
export { AdditionalState } from './state';

/** Opens what links lead to. The page has one listener for all of them. */
export function additionalActions({ additional }: { additional: AdditionalState }) {
  const panel = sidePanel(additional);
  const { openMsgUrl, openUrl } = openers(panel);
  const onClickMsgLink = linkClicks(openMsgUrl);
  document.addEventListener('click', onClickMsgLink);
  return { ...panel, openMsgUrl, openUrl, onClickMsgLink };
}

export type AdditionalActions = ReturnType<typeof additionalActions>;
