import { isEqual } from 'lodash-es';
import { action, computed, makeObservable, observable, observableRef } from 'mobx';
import { kinds } from '../../../shared/messages';
import type { MessageBody } from '../../../shared/types';
import type { Rec } from '../../../shared/values/read';
import { type CardField, type CardFields, isFolded, readFields, withInput } from './card-fields';
import { withStoredOptions } from './choosing';
import { withEntries, withKnownKeys } from './entries';

/** What an app has sent, and what the user enters into it. Nothing of that goes into the message. */
export class CardForm {
  attachment: Rec = {};
  fields: CardFields = [];
  /** Some fields started folded away. */
  hasMore = false;
  /** Whether the details are shown. */
  isOpen = false;
  /** An answer of the app is awaited. */
  isSending = false;
  /**
   * The field that can't be sent as it is. A new record each time the user is told, so that he is
   * led there again.
   */
  failed: { readonly key: string } | undefined;

  /** The message body that the card was last read from. */
  mark: MessageBody | undefined;
  /** The values as the app has them: its own, or those that it has accepted. */
  #known: CardFields = [];

  constructor(msg: MessageBody) {
    makeObservable(this, {
      attachment: observableRef,
      fields: observableRef,
      hasMore: observable,
      isOpen: observable,
      isSending: observable,
      failed: observableRef,
      isForm: computed,
      follow: action,
      update: action,
      enter: action,
      fail: action,
      toggleMore: action,
      setSending: action,
      take: action,
    });
    this.follow(msg);
  }

  /** Buttons make it a form, and so does a list of them that is empty. */
  get isForm(): boolean {
    return Array.isArray(this.attachment.action);
  }

  /**
   * Takes the card as the message has it now. What the user has entered meanwhile stays, unless the app
   * no longer asks for it: somebody else's click must not cost him his words.
   */
  follow(msg: MessageBody): void {
    if (msg === this.mark) return;
    const attachment = kinds.appCard.read(msg);
    if (msg.r?.ts === this.mark?.r?.ts && isEqual(attachment, this.attachment)) return;
    this.mark = msg;
    this.attachment = attachment;
    const next = withKnownKeys(readFields(attachment.fields), this.fields);
    this.#restart(withStoredOptions(next));
  }

  #restart(next: CardFields): void {
    const known = this.#known;
    this.#known = next;
    this.fields = this.isForm ? withEntries(next, this.fields, known) : next;
    this.hasMore = next.some(({ isDetail }) => isDetail);
    if (this.isOpen) this.#fold(false);
    if (!this.fields.some(({ key }) => key === this.failed?.key)) this.failed = undefined;
  }

  update(change: (fields: CardFields) => CardFields): void {
    this.fields = change(this.fields);
  }

  /** Changes a field's value, and takes away the hint that it couldn't be sent. */
  enter(key: string, values: Rec): void {
    this.fields = withInput(this.fields, key, values);
    if (this.failed?.key === key) this.failed = undefined;
  }

  fail({ key }: CardField): void {
    this.failed = { key };
    const isHidden = this.fields.some((field) => field.key === key && isFolded(field));
    if (isHidden && !this.isOpen) this.toggleMore();
  }

  toggleMore(): void {
    this.isOpen = !this.isOpen;
    this.#fold(!this.isOpen);
  }

  #fold(isFoldedAway: boolean): void {
    this.fields = this.fields.map((field) =>
      field.isDetail ? { ...field, input: { ...field.input, expand: !isFoldedAway } } : field,
    );
  }

  setSending(isSending: boolean): void {
    this.isSending = isSending;
  }

  /** The app has accepted these values: its next card tells what it made of them. */
  take(sent: CardFields, mark: MessageBody | undefined): void {
    if (mark === this.mark) this.#known = sent;
    else this.fields = withEntries(this.#known, this.fields, sent);
  }
}
