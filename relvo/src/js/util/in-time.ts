/** What a promise gives within so many milliseconds, or nothing. Without a number it may take its time. */
export async function inTime<Value>(
  promise: Promise<Value>,
  ms?: number,
): Promise<Value | undefined> {
  if (ms === undefined) return promise;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<undefined>((resolve) => {
    timer = setTimeout(() => resolve(undefined), ms);
  });
  return Promise.race([promise, late]).finally(() => clearTimeout(timer));
}
