import { getText } from '../../shared/lang';
import { innerHtml, msgTxt2html } from '../../shared/messages/html';
import { imState } from '../../shared/page';
import { local } from '../../shared/page/storage';
import { text } from '../../shared/values/read';
import type { Offer } from './feed';
import { flyToMenu } from './fly-to-menu';
import { prompt } from './prompt';
import { isNewer } from './versions';

/** The version that the user doesn't want to hear of again. */
const SKIPPED = 'jump-ver';

/** Whether to offer the version although the user hasn't asked for one. */
export function isWanted({ version, enforce }: Offer): boolean {
  const skipped = text(local.get(SKIPPED));
  return !skipped || (skipped === version && enforce) || isNewer(version, skipped);
}

/** Shows what is new, and resolves with whether the user wants it. */
export async function offer(
  { version, enforce, description }: Offer,
  isUncalled: boolean,
): Promise<boolean> {
  const html = msgTxt2html(description, [], imState()?.emo.emoInfo);
  const isAccepted = await prompt({
    title: getText('update.title', '升级提示'),
    content: (
      <div
        className="update-version-info"
        // biome-ignore lint/security/noDangerouslySetInnerHtml: the conversion has escaped the notes
        dangerouslySetInnerHTML={innerHtml(html)}
      />
    ),
    action: getText('update.download', '下载升级'),
    isEnforced: enforce,
    closable: !enforce,
    isUncalled,
    onAccept: () => flyToMenu(document.querySelector('.update-version-info-modal')),
  });
  if (!isAccepted) local.set(SKIPPED, version);
  return isAccepted;
}
