import type { Rec } from '../../../shared/read';

/** What buttons of cards lead to once it is there. A button that would lead nowhere isn't shown. */
interface CardDoors {
  /** Joins the running meeting that the button names. */
  onJoinConferenve?(business: Rec): void;
}

export const cardDoors: CardDoors = {};
