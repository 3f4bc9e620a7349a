/** Messages that ask for attention: mentions, followed people, things to do later, reactions. */
export class MsgTrainState {}
