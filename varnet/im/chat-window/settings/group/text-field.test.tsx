// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { TextField } from './text-field';

// A field left over from the test before would make `getByLabelText('name')` find two and throw.
afterEach(cleanup);

// `save` answers false, so the field stays mounted after it has lost the focus. `TextField` passes
// the same `focusAtEnd` as its ref on each render, so React doesn't call it again and the focus
// stays where the user has put it.
test('a field that was left with a refused name leaves the keys to the next one', async () => {
  const fields = () => (
    <>
      <TextField value="a" label="name" save={async () => false} onClose={() => {}} />
      <input aria-label="search" />
    </>
  );
  const { rerender } = render(fields());
  expect(document.activeElement).toBe(screen.getByLabelText('name'));
  // Focusing the search box blurs the name field, and leaving it is what starts the refused save.
  await act(async () => screen.getByLabelText('search').focus());
  // Calling `fields()` again makes new `save` and `onClose` functions, as a parent that renders
  // again would.
  rerender(fields());
  expect(document.activeElement).toBe(screen.getByLabelText('search'));
});

test('a name that is typed while the one before is being saved goes out after it', async () => {
  // Each call of `save` leaves its resolver here, so the test decides when the server answers:
  // `answers[0]` settles 'first', `answers[1]` settles 'second'.
  const answers: ((isDone: boolean) => void)[] = [];
  const save = vi.fn((_: string) => new Promise<boolean>((resolve) => answers.push(resolve)));
  const onClose = vi.fn();
  render(<TextField value="a" label="name" save={save} onClose={onClose} />);
  const field = screen.getByLabelText('name');
  const enter = async (value: string) => {
    fireEvent.change(field, { target: { value } });
    await act(async () => void fireEvent.keyDown(field, { key: 'Enter' }));
  };
  await enter('first');
  await enter('second');
  // Enter was pressed twice, but 'second' has to wait until 'first' is answered; two saves at once
  // could arrive in the wrong order.
  expect(save.mock.calls).toEqual([['first']]);
  await act(async () => answers[0]?.(true));
  expect(save.mock.calls).toEqual([['first'], ['second']]);
  expect(onClose).not.toHaveBeenCalled();
  // He goes on writing, and nothing of it is lost.
  fireEvent.change(field, { target: { value: 'third' } });
  // 'second' is stored now, but the field already holds 'third', so closing it would drop what was
  // typed.
  await act(async () => answers[1]?.(true));
  expect(onClose).not.toHaveBeenCalled();
  // Leaving the field sends 'third'. Once that is answered, nothing unsaved is left and the field
  // closes, once.
  await act(async () => field.blur());
  await act(async () => answers[2]?.(true));
  expect(save).toHaveBeenLastCalledWith('third');
  expect(onClose).toHaveBeenCalledOnce();
});

// The two ways to blur differ: `fireEvent.blur` only sends the event and leaves
// `document.activeElement` on the field, as when the window loses the focus, while `field.blur()`
// really takes the focus away.
test('a name is saved once its field is left, not when another window is used meanwhile', async () => {
  const save = vi.fn(async () => true);
  render(<TextField value="a" label="name" save={save} onClose={() => {}} />);
  const field = screen.getByLabelText('name');
  fireEvent.change(field, { target: { value: 'half' } });
  // The field is still the one that is written in, as soon as its window is used again.
  await act(async () => void fireEvent.blur(field));
  expect(save).not.toHaveBeenCalled();
  await act(async () => field.blur());
  expect(save).toHaveBeenCalledExactlyOnceWith('half');
});

// The stored name goes from 'a' to 'renamed' while the field is open and untouched. Leaving it
// must close it without a save, or the old 'a' would overwrite the new name.
test('a name that nobody has changed leaves alone what somebody else has written meanwhile', async () => {
  const save = vi.fn(async () => true);
  const onClose = vi.fn();
  const field = (value: string) => (
    <TextField value={value} label="name" save={save} onClose={onClose} />
  );
  const { rerender } = render(field('a'));
  rerender(field('renamed'));
  await act(async () => screen.getByLabelText('name').blur());
  expect(onClose).toHaveBeenCalledOnce();
  expect(save).not.toHaveBeenCalled();
});
