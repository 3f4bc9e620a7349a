/** One request for all who ask while it is on its way, as long as they ask for the same user. */
export function sharedRequest<Answer>(
  loginInfo: ReadonlyMap<string, unknown>,
  ask: () => Promise<Answer>,
): () => Promise<Answer> {
  let pending: { uid: unknown; answer: Promise<Answer> } | undefined;
  return () => {
    const uid = loginInfo.get('uid');
    if (pending && pending.uid === uid) return pending.answer;
    const answer = ask().finally(() => {
      if (pending?.answer === answer) pending = undefined;
    });
    pending = { uid, answer };
    return answer;
  };
}
