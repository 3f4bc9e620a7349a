import './merged.css';
import type { ShowDom } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { getText } from '../../../shared/lang';
import type { MessageBody } from '../../../shared/types';
import { text } from '../../../shared/values/read';
import { ofLogin } from '../../../shared/widgets/dialogs/own-layer';
import { MessageItem } from '../message-item';
import { usePages } from '../use-pages';

/** An object that opens records of merged messages, one at a time. */
export interface RecordOwner {
  _combineModal?: ShowDom;
}

/** The click that opened the record, which other listeners shouldn't get. */
type Click = Pick<Event, 'stopImmediatePropagation'>;

declare global {
  /** Web apps hand in records, too. */
  var __zxShowCombineMsgsModal: typeof showDetailList | undefined;
}

const senderOf = (body?: MessageBody): string | undefined => text(body?.u?.uid);

function Entry({ body, isSame }: { body: MessageBody; isSame: boolean }) {
  const time = text(body.r?.ts) ?? text(body.r?.t);
  return (
    <div className={classNames(isSame && 'is-same')}>
      <MessageItem
        data={{ time, fromId: senderOf(body), msg: body, isCombine: true }}
        isCollection
      />
    </div>
  );
}

function DetailList({ msgs }: { msgs: readonly MessageBody[] }) {
  const [count, end] = usePages();
  return (
    <div className="combine-detail-list">
      {msgs.slice(0, count).map((body, index) => (
        <Entry
          // biome-ignore lint/suspicious/noArrayIndexKey: the messages have nothing but their order
          key={index}
          body={body}
          isSame={index > 0 && senderOf(body) === senderOf(msgs[index - 1])}
        />
      ))}
      {count < msgs.length && <div ref={end} />}
    </div>
  );
}

/** Shows the messages that were forwarded as one. */
export function showDetailList(
  event: Click | null | undefined,
  title: string | undefined,
  msgs: readonly MessageBody[],
  owner: RecordOwner = {},
): void {
  event?.stopImmediatePropagation();
  owner._combineModal?.remove();
  const dialog = ofLogin.show({
    className: 'combine-detail',
    title: title || getText('messagePage.merged.title', '聊天记录'),
    content: <DetailList msgs={msgs} />,
    btn: null,
  });
  owner._combineModal = dialog;
  void dialog.removePromise?.promise.then(() => {
    if (owner._combineModal === dialog) owner._combineModal = undefined;
  });
}

globalThis.__zxShowCombineMsgsModal = showDetailList;
