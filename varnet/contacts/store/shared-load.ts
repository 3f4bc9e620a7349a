import { isResSuccess } from '../../shared/answers/answer';
import { loginText } from '../../shared/page';

const KEPT_MS = 3000;

/** Shares a request among all who ask while it runs, or a moment later. */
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
    // After a failure, the next call asks again at once.
    void own.answer.then((answer) => setTimeout(forget, isResSuccess(answer) ? KEPT_MS : 0));
    return own.answer;
  };
}
