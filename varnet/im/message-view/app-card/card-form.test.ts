// @vitest-environment jsdom
import { expect, test } from 'vitest';
import type { MessageBody } from '../../../shared/types';
import { withFiles } from './card-files';
import { CardForm } from './card-form';
import { withChosen, withOption } from './choosing';

type Input = Record<string, unknown>;

/**
 * The kind is text unless the input names another, since the spread comes last.
 */
const field = (name: string, input: Input) => ({ name, input: { type: 'text', ...input } });

/**
 * The empty list of buttons makes the card a form by default; passing {} gives one that asks for
 * nothing.
 */
const card = (fields: object[], more: object = { action: [] }): MessageBody => ({
  r: { type: '12' },
  dt: [{ attachment: { fields, ...more } }],
});

/**
 * Looks a key up by label, as keys are made while reading. An unknown label gives '', which
 * matches no field.
 */
const keyOf = (form: CardForm, name: string) =>
  form.fields.find(({ main }) => main.name === name)?.key ?? '';
const inputOf = (form: CardForm, name: string) =>
  form.fields.find(({ main }) => main.name === name)?.input;

/** A form whose place was typed, and whose price was not touched. */
function typed(): CardForm {
  // The place differs from what the app sent and the price doesn't, which is how the form tells an
  // entry from an old value.
  const form = new CardForm(card([field('place', { text: 'old' }), field('price', { text: '1' })]));
  form.enter(keyOf(form, 'place'), { text: 'typed' });
  return form;
}

test.each<[string, MessageBody, string | undefined, string | undefined]>([
  [
    'with other values',
    card([field('price', { text: '2' }), field('place', { text: 'new' })]),
    'typed',
    '2',
  ],
  [
    'that no longer asks for it',
    card([field('place', { text: 'new', readonly: true })]),
    'new',
    undefined,
  ],
  ['that asks for nothing', card([field('place', { text: 'new' })], {}), 'new', undefined],
  ['without the field', card([field('price', { text: '2' })]), undefined, '2'],
])('what was typed meets a card %s', (_, next, place, price) => {
  // So price moves from '1' to '2' while place keeps 'typed', unless the new card makes it
  // readonly, has no buttons or lacks the field.
  const form = typed();
  form.follow(next);
  expect([inputOf(form, 'place')?.text, inputOf(form, 'price')?.text]).toEqual([place, price]);
});

test('what the app has taken is not kept in its next card, whichever comes first', () => {
  const next = card([field('place', { text: '' }), field('price', { text: '' })]);
  for (const comesFirst of ['answer', 'card']) {
    const form = typed();
    // Fields and mark are kept from the moment of sending. If the card comes first, the mark no
    // longer matches, and take compares the entries with what was sent; otherwise the sent values
    // become the known ones, and the next card replaces them.
    const { fields, mark } = form;
    if (comesFirst === 'card') form.follow(next);
    form.take(fields, mark);
    if (comesFirst === 'answer') form.follow(next);
    expect(inputOf(form, 'place')?.text).toBe('');
  }
});

test('a field that has got another label is the same', () => {
  const form = typed();
  const key = keyOf(form, 'place');
  // The label is part of the identity that a key is made from, so the old key has to be carried
  // over for the typed text to stay.
  form.follow(card([field('place (a city)', {}), field('price', {})]));
  expect(inputOf(form, 'place (a city)')?.text).toBe('typed');
  expect(keyOf(form, 'place (a city)')).toBe(key);
});

test('choices and files on their way outlive a change, too', () => {
  const options = ['a', 'b'].map((name) => field(name, { type: 'radio', radio: name === 'a' }));
  const others = [
    field('project', { type: 'datapicker', id: 'p' }),
    field('f', { type: 'filepicker' }),
  ];
  const form = new CardForm(card([...options, ...others]));
  form.update((fields) => withChosen(fields, keyOf(form, 'b')));
  form.update((fields) => withOption(fields, keyOf(form, 'project'), { text: 'x' }));
  // The file has no id, so it is still uploading and stands in files but not yet in the field's
  // value.
  form.update((fields) => withFiles(fields, keyOf(form, 'f'), () => [{ key: '1', name: 'a.pdf' }]));
  // The new card also moves every field and adds one in front, so nothing may depend on position.
  form.follow(card([field('new', {}), ...others, ...options]));
  expect([inputOf(form, 'a')?.radio, inputOf(form, 'b')?.radio]).toEqual([false, true]);
  expect(inputOf(form, 'project')?.datapicker).toEqual([{ text: 'x' }]);
  expect(form.fields.find(({ main }) => main.name === 'f')?.files).toHaveLength(1);
});

test('an option fills other fields, from its own members alone', () => {
  // Parsed from text because a literal would set the prototype, whereas JSON.parse makes __proto__
  // an ordinary member.
  const bind = JSON.parse(
    '{"text":"p.cost.centre","hint":"p.none","limit":"p.constructor.length","__proto__":"p.cost"}',
  );
  const form = new CardForm(
    card([
      field('project', { type: 'datapicker', id: 'p', datapicker: [{ cost: { centre: '42' } }] }),
      field('centre', { bind, hint: 'old', expand: true }),
    ]),
  );
  const centre = inputOf(form, 'centre');
  // p.cost.centre leads through the option of field p to '42'. The missing p.none clears the old
  // hint, while the inherited constructor sets no limit at all.
  expect(centre).toMatchObject({ text: '42', hint: undefined });
  expect(centre).not.toHaveProperty('limit');
  expect(Object.getPrototypeOf(centre)).toBe(Object.prototype);
});

test('a field that is folded away opens when it can’t be sent', () => {
  const form = new CardForm(card([field('why', { expand: false })]));
  const [why] = form.fields;
  // Failing opens the details, which sets expand to true on the field that started folded.
  if (why) form.fail(why);
  expect([form.hasMore, form.isOpen, inputOf(form, 'why')?.expand]).toEqual([true, true, true]);
});
