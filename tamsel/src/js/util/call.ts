/** Calls a function of the page, if there is one. Its mistake stops neither us nor the other listeners. */
export function call<Values extends unknown[]>(
  listener: ((...values: Values) => unknown) | undefined,
  ...values: Values
): void {
  try {
    listener?.(...values);
  } catch (error) {
    console.error(error);
  }
}
