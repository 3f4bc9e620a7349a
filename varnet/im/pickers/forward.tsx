/*
 * Forwards messages to conversations that the user chooses. Messages are first turned into what
 * can be sent; if some remain, a picker opens for them, otherwise a notice appears. Either way
 * `onCallback` hears whether anything was sent.
 */
import { getText } from '../../shared/lang';
import { forwardedMessage } from '../../shared/messages';
import { ofLogin } from '../../shared/widgets/dialogs/own-layer';
import { openPicker } from './frame';
import type { ForwardRequest } from './requests';
import { SendTo } from './send-to';

const titleOf = ({ title }: ForwardRequest): string =>
  title || getText('messageForward.title', '转发');

/** Tells the user that none of the messages can be forwarded. */
function tellNone(request: ForwardRequest): void {
  const told = ofLogin.show({
    title: titleOf(request),
    content: getText('messageForward.none', '没有可转发的消息！'),
    btn: [{ txt: getText('button.know', '我知道了'), type: 'primary' }],
  });
  // `onCallback` also hears when the dialog closes because the login has ended.
  void told.removePromise?.promise.then(() => request.onCallback?.(false));
}

export function forwardMessage(request: ForwardRequest): void {
  // `flatMap` drops messages for which there is no forwarded form: of three with one such, two are
  // sent, and the user isn't told about the third.
  const messages = request.messages.flatMap((message) => forwardedMessage(message) ?? []);
  if (messages.length === 0) {
    tellNone(request);
    return;
  }
  const title = titleOf(request);
  const onClose = (isSent: boolean) => request.onCallback?.(isSent);
  openPicker((layer) => (
    <SendTo
      name="ForwardMessage"
      layer={layer}
      title={title}
      messages={messages}
      onClose={onClose}
    />
  ));
}
