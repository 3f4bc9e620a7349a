/** What the card of a person is opened with. */
export interface PersonalProps {
  uid: string;
  name?: string;
  /** Offer to add the person as a contact. */
  isAdd?: boolean;
}

/** Opens the card of a person. Nothing calls it before there is one: see `isBuilt`. */
export function showPersonal(_props: PersonalProps): void {}
