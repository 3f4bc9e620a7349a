const turn = (): Promise<void> => new Promise((done) => setImmediate(done));

/** Lets React apply what the last event or timer changed: it plans in one turn and draws in the next. */
export async function settle(): Promise<void> {
  await turn();
  await turn();
}
