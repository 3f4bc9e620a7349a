/** For a list that also changes by news: an answer that some news has overtaken is asked for again. */
export function freshAnswers() {
  let changes = 0;
  return {
    onNews(): void {
      changes += 1;
    },
    async ask<Answer>(request: () => Promise<Answer>): Promise<Answer> {
      for (;;) {
        const before = changes;
        const answer = await request();
        if (changes === before) return answer;
      }
    },
  };
}
