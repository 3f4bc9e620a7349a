import type { ShowDom } from 'component-kit';

/** By conversation, the dialogs that say why it goes. It goes when the user has answered. */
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

/** The next user has nothing to do with them. */
export function closeFarewells(): void {
  for (const id of farewells.keys()) takeBackFarewell(id);
}
