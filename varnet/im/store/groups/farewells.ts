import type { ShowDom } from 'component-kit';

/**
 * The dialogs which say that a group has ended for the user, by conversation. The conversation goes
 * when he has answered.
 */
const farewells = new Map<string, ShowDom>();

/** Shows one for each conversation, however often its end is told. `show` gets what to call once it is answered. */
export function sayFarewell(id: string, show: (onAnswered: () => void) => ShowDom): void {
  if (farewells.has(id)) return;
  farewells.set(
    id,
    show(() => farewells.delete(id)),
  );
}

/** The conversation goes on: there is nothing to answer any more. */
export function takeBackFarewell(id: string): void {
  farewells.get(id)?.remove();
  farewells.delete(id);
}

/** Removes all dialogs at logout: they don't concern the next user. */
export function closeFarewells(): void {
  for (const id of farewells.keys()) takeBackFarewell(id);
}
