import { isResSuccess } from '../../shared/answers/answer';
import { loginText } from '../../shared/page';

const KEPT_MS = 3000;

/** Whoever asks while an answer is on its way, or a moment after it, gets the same one. */
export function sharedLoad<Answer>(load: () => Promise<Answer>): () => Promise<Answer> {
  let shared: { user: string; answer: Promise<Answer> } | undefined;
  return () => {
    const user = loginText('uid');
    if (shared?.user === user) return shared.answer;
    const own = { user, answer: load() };
    shared = own;
    const forget = () => {
      if (shared === own) shared = undefined;
    };
    // A failure isn't worth keeping: who asks again means it.
    void own.answer.then((answer) => setTimeout(forget, isResSuccess(answer) ? KEPT_MS : 0));
    return own.answer;
  };
}
