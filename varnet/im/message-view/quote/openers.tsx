import type { ReactNode } from 'react';
import { main } from '../../../shared/event-names';
import { kinds } from '../../../shared/messages';
import { bus, mainAction } from '../../../shared/page';
import { isBuilt } from '../../../shared/parts';
import { table } from '../../../shared/read';
import { MessageItemContext, MessageItemParts } from '../item';
import { LinkCard } from '../links/link-card';
import type { Quoted } from './quoted';
import { QuotedFile } from './quoted-file';
import { QuotedPlace } from './quoted-place';
import { QuotedRuns } from './quoted-runs';

/** What stands in the popup; true when it was shown elsewhere; nothing when the message lacks something. */
type Opener = (quoted: Quoted) => ReactNode | true;

/** How quoted messages are shown by their kind. All others show what their summary says. */
export const openers = table<Opener>({
  [kinds.image.type]({ body = {} }) {
    const { mid, width, height } = kinds.image.read(body);
    const originUrl = mid && mainAction()?.file.getFileUrlByFid(mid);
    if (!mid || !originUrl) return undefined;
    bus()?.emit('openPicPreview', { imgs: [{ fid: mid, originUrl }], defFid: mid, width, height });
    return true;
  },

  [kinds.mixed.type]: ({ body = {} }) => <QuotedRuns parts={kinds.mixed.read(body)} />,

  [kinds.file.type]({ body = {}, uid }) {
    const file = kinds.file.read(body);
    if (!file.mid) return undefined;
    return (
      // Nobody scrolls it into view.
      <MessageItemContext value={new MessageItemParts(false)}>
        <QuotedFile file={{ ...file, mid: file.mid }} fuid={uid} />
      </MessageItemContext>
    );
  },

  [kinds.link.type]({ body = {} }) {
    const card = kinds.link.read(body);
    return card.url ? <LinkCard {...card} /> : undefined;
  },

  [kinds.location.type]: ({ body = {} }) => <QuotedPlace {...kinds.location.read(body)} />,

  [kinds.nameCard.type]({ body = {} }) {
    const { uid } = kinds.nameCard.read(body);
    if (!uid || !isBuilt.personalCard) return undefined;
    bus()?.emit(main.personalInfo, { uid });
    return true;
  },
});
