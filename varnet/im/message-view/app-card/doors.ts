import type { Rec } from '../../../shared/read';

/** What buttons of cards lead to. The meetings know the messages, and not the other way round. */
interface CardDoors {
  /** Joins the running meeting that the button names. */
  onJoinConferenve?(business: Rec): void;
}

export const cardDoors: CardDoors = {};
