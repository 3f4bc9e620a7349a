import { isUnanswered } from '../../../shared/answers/answer';
import { promptFetch } from '../../../shared/answers/prompt-fetch';
import { getText } from '../../../shared/lang';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { io } from '../../io';

/** Rejects with a text instead of an error, since callers show the reason as it is. */
const refuse = (reason: string): Promise<never> => Promise.reject(reason);

async function wordsOrReason(words: string, answer: Rec): Promise<string> {
  if (isUnanswered(answer))
    return refuse(getText('messagePage.audio.offline', '网络异常或服务暂时不可用'));
  const reason = text(answer.err_msg);
  if (answer.err_code !== '0' && reason) return refuse(reason);
  return words || refuse(getText('messagePage.audio.noWords', '没有识别到文字内容'));
}

/** The words of a stored voice message. */
export async function textOfVoice(fid: string): Promise<string> {
  const answer = await io.file.GoAudioToText({ fid });
  return wordsOrReason(text(answer.text) ?? '', answer);
}

/** The words of a voice message that the server doesn't have. */
export async function textOfVoiceFile(audio: File): Promise<string> {
  const answer = await io.file.GoAudioToText2({ audio });
  const parts = list(answer.results).map((part) => text(record(part).result) ?? '');
  // The recogniser names no code when all went well.
  return wordsOrReason(parts.join('\n'), { ...answer, err_code: answer.err_code || '0' });
}

export async function voiceFileAt(address: string): Promise<File> {
  if (!address) return refuse(getText('messagePage.audio.noAddress', '缺少语音文件url'));
  const answer = await promptFetch(address).catch(() => undefined);
  if (!answer?.ok) return refuse(getText('messagePage.audio.notLoaded', '语音文件下载失败'));
  try {
    const name = new URL(address).pathname.split(/[\\/]/).at(-1) || 'audio.mp3';
    const data = await answer.blob();
    return new File([data], name, { type: data.type });
  } catch {
    return refuse(getText('messagePage.audio.damaged', '语音文件异常'));
  }
}
