/*
 * Turns voice messages into text and keeps two things apart: the words by file id, shared by all
 * messages with that file, and the display state by message id. A request marks its message as
 * loading, takes the words from memory or asks the shell's file store, then writes the result to
 * the message. The loading state doubles as the permission to write: once it is gone, neither
 * words nor failure reach the message. Words that arrive too late are still remembered for the
 * next request.
 */
import { action } from 'mobx';
import { getText } from '../../../shared/lang';
import { bracketed } from '../../../shared/lang/punctuation';
import { mainAction, mainState } from '../../../shared/page';
import { text } from '../../../shared/values/read';
import { toast } from '../../../shared/widgets/toast';
import type { States } from '../states';
import type { MessageRecords } from './records';

/** What is known of a voice message's words: "" while they are hidden. */
type VoiceTextState = 'loading' | 'ok' | 'err' | '';

type Find = (fid: string) => Promise<string>;

const ERROR_SECONDS = 3;

function showFailure(reason: string | undefined): void {
  const content = (
    <>
      {getText('messagePage.audio.failed', '转文字失败')}
      {reason && <small style={{ color: 'var(--text-faint)' }}>{bracketed(reason)}</small>}
    </>
  );
  toast.error({ content, duration: ERROR_SECONDS });
}

/** The words of voice messages. */
export function voiceTexts(
  { message: state }: Pick<States, 'message'>,
  { messageUpdate }: Pick<MessageRecords, 'messageUpdate'>,
) {
  // A MobX action, because the words arrive after an await, outside any action that was running
  // before.
  const keep = action('缓存语音文字', (fid: string, words: string): void => {
    state.audioTexts.set(fid, words);
  });

  /** Each voice is recognised once. */
  const remembering =
    (find: Find): Find =>
    async (fid) => {
      const known = state.audioTexts.get(fid);
      // Compared with undefined, so that empty words also count as known and aren't asked for
      // again.
      if (known !== undefined) return known;
      // A rejection leaves here before anything is kept, which lets a later call try again.
      const words = await find(fid);
      keep(fid, words);
      return words;
    };

  // Looked up at each call rather than once at creation. Since the callers are async, a missing
  // store becomes a rejected promise and ends as a failed conversion.
  const files = () => {
    const file = mainAction()?.file;
    if (!file) throw new Error('The shell has no file store');
    return file;
  };
  const getAudioTextByFid = remembering(async (fid) => files().audioToText(fid));
  // Remembered under the file id, not the address, so both ways of asking share their words.
  const getAudioTextByFidUrl = remembering(async (fid) =>
    files().audioToTextByUrl(mainState()?.file.fileInfo.get(fid) ?? ''),
  );

  const getAudio2txtState = (id: string): string | undefined =>
    state.messageInfo.get(id)?.audio2txt?.state;
  const a2tIsLoading = (id: string): boolean => getAudio2txtState(id) === 'loading';
  const setAudioTxtState = (id: string, now: VoiceTextState, words = ''): void => {
    // A message that is gone stays gone. Without given words the text is emptied, so loading,
    // failure and hiding all clear what was shown before.
    if (state.messageInfo.has(id)) messageUpdate(id, { audio2txt: { state: now, text: words } });
  };

  /** The user may hide the words, or give up waiting for them: then the answer counts no longer. */
  const converting =
    (find: Find) =>
    async (id: string, fid: string): Promise<void> => {
      // Checked and set without an await in between, so a second click can't start a second
      // request for this message.
      if (a2tIsLoading(id)) return;
      setAudioTxtState(id, 'loading');
      try {
        const words = await find(fid);
        if (a2tIsLoading(id)) setAudioTxtState(id, 'ok', words);
      } catch (reason) {
        // Whoever gave up waiting gets no toast either, and the hidden state isn't overwritten
        // with 'err'.
        if (!a2tIsLoading(id)) return;
        showFailure(text(reason));
        setAudioTxtState(id, 'err');
      }
    };

  return {
    getAudioTextByFid,
    getAudioTextByFidUrl,
    setAudioTxtState,
    audioToText: converting(getAudioTextByFid),
    audioToText2: converting(getAudioTextByFidUrl),
    getAudio2txtState,
    a2tIsLoading,
  };
}
