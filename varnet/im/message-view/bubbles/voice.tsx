/*
 * Draws a voice message: a bar for the sound and, below it, the text the voice was turned into.
 * AudioMessage puts both into one bubble. Voice reads the id and format from the message body,
 * gets a media object for them and hands that to useVoice, whose result the bar draws. When the
 * media object has an error, a button that retries it takes the place of the bar.
 */
import { observer } from 'mobx-react';
import { getText } from '../../../shared/lang';
import { kinds } from '../../../shared/messages';
import type { MessageBody } from '../../../shared/types';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import type { BubbleProps, MessageData } from '../item';
import { useVoice } from '../voice/use-voice';
import { VoiceBar } from '../voice/voice-bar';
import { Bubble } from './bubble';
import { useMediaAddress } from './files/use-media-address';

/** The voice's text, if the user has asked for it. */
function Words({ audio2txt }: Pick<MessageData, 'audio2txt'>) {
  const { state, text } = audio2txt ?? {};
  // A failed conversion draws nothing, just like one that was never started. Whatever state is
  // left after this and 'loading' counts as done.
  if (!state || state === 'err') return null;
  if (state !== 'loading') return <div className="msg-audio-text msg-copy-el">{text}</div>;
  return (
    <div className="msg-audio-text is-busy" role="status">
      <i className="voice-spinner" />
      {getText('messagePage.audio.busy', '转文字中...')}
    </div>
  );
}

interface VoiceProps {
  msg: MessageBody;
  /** Who has sent it. */
  fromId?: string;
}

/** A voice, wherever it can be heard. */
export const Voice = observer(function Voice({ msg, fromId }: VoiceProps) {
  const { mid, duration, format } = kinds.voice.read(msg);
  // The sender falls back from fromId to the ids in the body; with || an empty fromId falls
  // through as well.
  const media = useMediaAddress({ fid: mid, fuid: fromId || msg.u?.uid || msg.user?.uid });
  const voice = useVoice({ mid, format, media });
  if (media.hasError) {
    return (
      <button
        type="button"
        className="msg-broken"
        title={getText('button.retry', '重试')}
        onClick={() => media.retry()}
      >
        <SvgIcon type="icon_warning" />
        {getText('messagePageBody.error.audioDelete', '语音异常，可能已清理')}
      </button>
    );
  }
  // The bar gets a thousandth of the stored duration: 3500 becomes 3.5.
  return <VoiceBar voice={voice} length={duration / 1000} />;
});

export const AudioMessage = (props: BubbleProps) => {
  const { msg, fromId, audio2txt } = props.data;
  // Voice is keyed by its mid, so another voice in the same place starts with fresh hooks instead
  // of the state of the one before.
  return (
    <Bubble message={props} look="audio" canQuote>
      <Voice key={kinds.voice.read(msg).mid} msg={msg} fromId={fromId} />
      <Words audio2txt={audio2txt} />
    </Bubble>
  );
};
