import { list, record, text } from '../../../shared/read';
import { io } from '../../io';

const NO_WORDS = '没有识别到文字内容';

/** Who asks shows the reason as it is, so that it is a text and no error. */
const refuse = (reason: string): Promise<never> => Promise.reject(reason);

const unreachable = () => refuse('网络异常或服务暂时不可用');

function wordsOrReason(words: string, errCode: unknown, errMsg: unknown): Promise<string> {
  const reason = text(errMsg);
  if (errCode !== '0' && reason) return refuse(reason);
  return words ? Promise.resolve(words) : refuse(NO_WORDS);
}

/** The words of a stored voice message. */
export const textOfVoice = (fid: string): Promise<string> =>
  io.file
    .GoAudioToText({ fid })
    .then(
      (answer) => wordsOrReason(text(answer.text) ?? '', answer.err_code, answer.err_msg),
      unreachable,
    );

/** The words of a voice message that the server doesn't have. */
export const textOfVoiceFile = (audio: File): Promise<string> =>
  io.file.GoAudioToText2({ audio }).then(({ results, err_code, err_msg }) => {
    const parts = list(results).map((part) => text(record(part).result) ?? '');
    return wordsOrReason(parts.join('\n'), err_code || '0', err_msg);
  }, unreachable);

export async function voiceFileAt(address: string): Promise<File> {
  if (!address) return refuse('缺少语音文件url');
  const answer = await fetch(address).catch(() => undefined);
  if (!answer?.ok) return refuse('语音文件下载失败');
  try {
    const name = new URL(address).pathname.split(/[\\/]/).at(-1) || 'audio.mp3';
    const data = await answer.blob();
    return new File([data], name, { type: data.type });
  } catch {
    return refuse('语音文件异常');
  }
}
