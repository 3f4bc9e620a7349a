import type { Locator } from 'playwright-core';
import { im } from '../../varnet/shared/event-names';
import { pick } from '../dice';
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
  constructor(
    readonly device: Device,
    private readonly roll: () => number,
    private readonly around: Surroundings,
  ) {}

  readonly steps: readonly Step[] = [
    [6, 'writes', () => this.write(this.#anyone())],
    [2, 'writes on', () => this.type()],
    [2, 'clicks into the text', () => this.device.press(this.device.editor)],
    [3, 'opens', () => this.open(this.#anyone())],
    [2, 'looks at the contacts', () => this.#lookAtContacts()],
  ];

  readonly harder: readonly Step[] = [
    [2, 'pins', () => this.#set(this.#anyone(), '聊天置顶', '取消置顶')],
    [3, 'opens a stranger', () => this.#openStranger()],
    [3, 'corrects', () => this.correct()],
    [2, 'marks', () => this.mark(this.device.messages.nth(-this.#some()))],
    [1, 'recalls', () => this.#recall()],
    [1, 'silences', () => this.#set(this.#somebody(), '消息免打扰', '关闭免打扰')],
    [1, 'marks as unread', () => this.#set(this.#anyone(), '标为未读', '标为已读')],
    [2, 'removes', () => this.remove(this.#anyone())],
    [2, 'jumps', () => this.#jumpAndType()],
    [2, 'reads back', () => this.#readBack()],
  ];

  /** What this device has sent: nobody corrects the same message at two of them. */
  get own(): Locator {
    const { messages, name } = this.device;
    return messages.filter({ hasText: `·${name}` }).last();
  }

  /** Whoever isn't in the list is opened as from his card. */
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

  async correct(): Promise<void> {
    await this.device.choose(this.own, '编辑');
    await this.send();
  }

  /** Marks a message for everybody, or takes the mark off. */
  mark(message: Locator): Promise<void> {
    return this.device.choose(message, '标记', '取消标记');
  }

  async remove({ id }: Place): Promise<void> {
    this.around.onWithdrawn(await this.device.draftOf(id));
    await this.device.choose(this.device.row(id), '移除会话');
    // Maybe he was there.
    await this.device.turnTo();
  }

  /** To the newest message that mentions him. */
  async jump(): Promise<void> {
    const { page } = this.device;
    await this.device.press(page.getByTitle('@消息'));
    try {
      const message = page.locator('.train-list li').first();
      await message.waitFor();
      const place = await message.locator('small').textContent();
      await this.device.press(message);
      await this.device.turnTo(place?.replace('来自：', ''));
    } finally {
      await this.device.press(page.locator('.train-head').getByTitle('关闭'));
    }
  }

  async scrollUp(): Promise<void> {
    await this.device.page.mouse.move(600, 400);
    await this.device.page.mouse.wheel(0, -9000);
  }

  #some(): number {
    return Math.ceil(this.roll() * 3);
  }

  #anyone(): Place {
    return pick(this.roll, this.around.places);
  }

  /** Silent groups leave the list. */
  #somebody(): Place {
    const people = this.around.places.filter(({ type }) => type === '1');
    return pick(this.roll, people);
  }

  #set({ id }: Place, ...entries: string[]): Promise<void> {
    return this.device.choose(this.device.row(id), ...entries);
  }

  async #openStranger(): Promise<void> {
    await this.open(pick(this.roll, this.around.strangers));
    await this.device.page.waitForTimeout(600 * this.roll());
    if (this.roll() < 0.6) await this.open(this.#anyone());
    await this.send();
    await this.type(1);
  }

  async #recall(): Promise<void> {
    const { own } = this;
    if (await own.isVisible()) this.around.onWithdrawn((await own.textContent()) ?? '');
    await this.device.choose(own, '撤回');
  }

  async #jumpAndType(): Promise<void> {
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
