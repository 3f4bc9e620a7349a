import type { Locator } from 'playwright-core';
import { im } from '../../varnet/shared/page/event-names';
import { pick } from '../tools/dice';
import type { Device } from './device';
import type { Place, Step } from './others';

interface Surroundings {
  /** Conversations in the list. */
  places: readonly Place[];
  /** People who aren't in it at first. */
  strangers: readonly Place[];
  /** Hears of strokes that the user takes back. */
  onWithdrawn(strokes: string): void;
}

/** What the user does at a device. He waits for nothing but what he needs next. */
export class Hands {
  /** The text of the last edit, which may still be on its way. */
  #corrected = '';

  constructor(
    readonly device: Device,
    private readonly roll: () => number,
    private readonly around: Surroundings,
  ) {}

  readonly steps: readonly Step[] = [
    [6, 'writes', () => this.write(this.#anyone())],
    [2, 'writes on', () => this.type()],
    [2, 'clicks into the text', () => this.#goBack()],
    [3, 'opens', () => this.open(this.#anyone())],
    [2, 'pins', () => this.#set(this.#anyone(), '聊天置顶', '取消置顶')],
    [2, 'looks at the contacts', () => this.#lookAtContacts()],
    [3, 'opens a stranger', () => this.#openStranger()],
    [3, 'corrects', () => this.correct()],
    [2, 'marks', () => this.mark(this.device.messages.nth(-this.#some()))],
    [1, 'recalls', () => this.recall()],
    [1, 'silences', () => this.#set(this.#somebody(), '消息免打扰', '关闭免打扰')],
    [1, 'marks as unread', () => this.#set(this.#anyone(), '标为未读', '标为已读')],
    [2, 'removes', () => this.remove(this.#anyone())],
    [2, 'jumps', () => this.#jumpAndType()],
    [2, 'reads back', () => this.#readBack()],
  ];

  /**
   * The newest message of this device. Each device only edits its own, so that two never edit the
   * same.
   */
  get own(): Locator {
    const { messages, name } = this.device;
    return messages.filter({ hasText: `·${name}` }).last();
  }

  /** Opens a conversation. Somebody who isn't in the list is opened as from his card. */
  async open({ id, type, name }: Place): Promise<void> {
    const { device } = this;
    if (await device.row(id).isVisible()) return device.press(device.row(id));
    await device.turnTo(name);
    const request = { type, sessionId: id };
    return device.page.evaluate(([event, one]) => void globalThis.__mainEvent__?.emit(event, one), [
      im.createSession,
      request,
    ] as const);
  }

  /** Opens it, and waits until he can write there. */
  async enter(place: Place): Promise<void> {
    await this.open(place);
    // The list may have moved under the mouse.
    if (!(await this.device.isOpen(place.id))) await this.open(place);
    await this.device.canWrite(place.id);
  }

  type(count = this.#some()): Promise<void> {
    return this.device.type(count);
  }

  async send(): Promise<void> {
    await this.type();
    await this.device.page.keyboard.press('Enter');
  }

  async write(place: Place): Promise<void> {
    await this.open(place);
    await this.send();
    if (this.roll() < 0.3) await this.type();
  }

  async correct(message = this.own): Promise<void> {
    // Another edit may be open that the server has refused. The new one replaces it.
    this.around.onWithdrawn(await this.device.correction());
    await this.device.choose(message, '编辑');
    await this.device.stay();
    const before = await this.device.strokes();
    await this.send();
    this.#corrected = (await this.device.strokes()).slice(before.length).join('');
  }

  /** Drops a correction that was refused, and lies with its message. */
  async giveUp(message: Locator): Promise<void> {
    for (const { text } of await this.device.corrections()) this.around.onWithdrawn(text);
    const sign = message.getByTitle('编辑未保存');
    await sign.waitFor();
    await this.device.press(sign);
    const entry = this.device.page.getByRole('menuitem', { name: '丢弃', exact: true });
    await entry.waitFor();
    await this.device.press(entry);
  }

  /** Marks a message for everybody, or takes the mark off. */
  mark(message: Locator): Promise<void> {
    return this.device.choose(message, '标记', '取消标记');
  }

  async remove({ id }: Place): Promise<void> {
    this.around.onWithdrawn(await this.device.draftOf(id));
    for (const { place, text } of await this.device.corrections()) {
      if (place === id) this.around.onWithdrawn(text);
    }
    await this.device.choose(this.device.row(id), '移除会话');
    // If the removed conversation was open, the user is no longer there.
    await this.device.turnTo();
  }

  async showMentions(): Promise<void> {
    const button = this.device.page.getByTitle('@消息');
    await button.waitFor();
    await this.device.press(button);
    await this.#mention.waitFor().catch(async (error) => {
      await this.#closeMentions();
      throw error;
    });
  }

  /** To the newest message that mentions him. */
  async jump(): Promise<void> {
    const place = await this.#mention.locator('small').textContent();
    await this.device.press(this.#mention);
    await this.device.turnTo(place?.replace('来自：', ''));
    await this.#closeMentions();
  }

  #closeMentions(): Promise<void> {
    return this.device.press(this.device.page.locator('.train-head').getByTitle('关闭'));
  }

  async scrollUp(): Promise<void> {
    await this.device.page.mouse.move(600, 400);
    await this.device.page.mouse.wheel(0, -9000);
  }

  get #mention(): Locator {
    return this.device.page.locator('.train-list li').first();
  }

  #some(): number {
    return Math.ceil(this.roll() * 3);
  }

  #anyone(): Place {
    return pick(this.roll, this.around.places);
  }

  /** Any person, but no group: muted groups could leave the list. */
  #somebody(): Place {
    const people = this.around.places.filter(({ type }) => type === '1');
    return pick(this.roll, people);
  }

  #set({ id }: Place, ...entries: string[]): Promise<void> {
    return this.device.choose(this.device.row(id), ...entries);
  }

  /** Goes back to the open conversation, although the user was about to open another. */
  async #goBack(): Promise<void> {
    await this.device.press(this.device.editor);
    await this.device.stay();
  }

  async #openStranger(): Promise<void> {
    await this.open(pick(this.roll, this.around.strangers));
    await this.device.page.waitForTimeout(600 * this.roll());
    if (this.roll() < 0.6) await this.open(this.#anyone());
    await this.send();
    await this.type(1);
  }

  async recall(): Promise<void> {
    const { own } = this;
    if (await own.isVisible()) {
      this.around.onWithdrawn(`${await own.textContent()}${this.#corrected}`);
    }
    await this.device.choose(own, '撤回');
  }

  async #jumpAndType(): Promise<void> {
    await this.showMentions();
    await this.jump();
    await this.type(1);
  }

  async #readBack(): Promise<void> {
    await this.scrollUp();
    if (this.roll() < 0.5) await this.write(this.#anyone());
  }

  async #lookAtContacts(): Promise<void> {
    await this.device.showContacts();
    await this.device.page.waitForTimeout(600 * this.roll());
    await this.device.showChats();
  }
}
