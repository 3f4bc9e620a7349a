/*
 * Chooses by its type how a quoted message is opened. An opener reads the body with the reader of
 * its kind and then answers with a node for the popup, with true once the message is being shown
 * elsewhere, or with undefined, upon which openQuoted shows the summary as text. An absent body is
 * read as an empty one, so the checks for a needed field lead to that text too.
 */
import type { ReactNode } from 'react';
import { byType, kinds, notPlatformSupport } from '../../../shared/messages';
import { bus, mainAction } from '../../../shared/page';
import { main } from '../../../shared/page/event-names';
import { AppCard, isCard } from '../app-card/card';
import { LinkCard } from '../bubbles/link-card';
import { Voice } from '../bubbles/voice';
import { MessageItemContext, MessageItemParts } from '../item';
import { showDetailList } from '../merged';
import { openMiniAppByMaData } from '../mini-app';
import { playVideo } from '../video';
import type { Quoted } from './quoted';
import { QuotedFile } from './quoted-file';
import { QuotedPlace } from './quoted-place';
import { QuotedRuns } from './quoted-runs';

/** What stands in the popup; true when it was shown elsewhere; nothing when the message lacks something. */
type Opener = (quoted: Quoted) => ReactNode | true;

/** Shows what the summary says. */
const asText: Opener = () => undefined;

/** How quoted messages are shown by their kind. */
export const openers = byType<Opener>({
  text: asText,
  quote: asText,
  strongNotice: asText,
  tip: asText,

  image({ body = {} }) {
    const { mid, width, height } = kinds.image.read(body);
    const originUrl = mid && mainAction()?.file.getFileUrlByFid(mid);
    // The address is also absent while there is no main action; the summary is shown then rather
    // than a viewer without a picture.
    if (!mid || !originUrl) return undefined;
    bus()?.emit('openPicPreview', { imgs: [{ fid: mid, originUrl }], defFid: mid, width, height });
    return true;
  },

  mixed: ({ body = {} }) => <QuotedRuns parts={kinds.mixed.read(body)} />,

  file({ body = {}, uid }) {
    const file = kinds.file.read(body);
    if (!file.mid) return undefined;
    // The mid is written out once more because the check above narrows only file.mid, not the type
    // of the whole file, and QuotedFile demands a string.
    return (
      // Not in a lazy list: the file's address is looked up at once.
      <MessageItemContext value={new MessageItemParts(false)}>
        <QuotedFile file={{ ...file, mid: file.mid }} fuid={uid} />
      </MessageItemContext>
    );
  },

  // The card is read only to decide whether it can be shown; AppCard gets the raw body and the id
  // of the message.
  appCard({ id, body = {} }) {
    const card = kinds.appCard.read(body);
    if (notPlatformSupport(card) || !isCard(card)) return undefined;
    return (
      <MessageItemContext value={new MessageItemParts(false)}>
        <AppCard data={{ serverId: id, msg: body }} />
      </MessageItemContext>
    );
  },

  link({ body = {} }) {
    const card = kinds.link.read(body);
    return card.url ? <LinkCard {...card} /> : undefined;
  },

  // Needs no check, since QuotedPlace has a general label for a place without a name.
  location: ({ body = {} }) => <QuotedPlace {...kinds.location.read(body)} />,

  voice: ({ body = {} }) => (
    <MessageItemContext value={new MessageItemParts(false)}>
      <Voice msg={body} />
    </MessageItemContext>
  ),
  video({ body = {}, uid }) {
    const { mid } = kinds.video.read(body);
    // The player is given the author along with the file, so a video whose author isn't known
    // falls back to the summary.
    if (!mid || !uid) return undefined;
    const posterUrl = mainAction()?.file.getFileUrlByFid(mid, { preview: 1 });
    playVideo({ fuid: uid, fid: mid, posterUrl });
    return true;
  },
  mergedRecord({ body = {} }) {
    const { title, msgs } = kinds.mergedRecord.read(body);
    if (!title || msgs.length === 0) return undefined;
    showDetailList(null, title, msgs);
    return true;
  },
  miniApp({ body = {} }) {
    const { card } = kinds.miniApp.read(body);
    if (Object.keys(card).length === 0) return undefined;
    // Isn't awaited: true only means that opening has begun, and no popup appears whatever comes
    // of it.
    void openMiniAppByMaData(card);
    return true;
  },
  nameCard({ body = {} }) {
    const { uid } = kinds.nameCard.read(body);
    if (!uid) return undefined;
    bus()?.emit(main.personalInfo, { uid });
    return true;
  },
});
