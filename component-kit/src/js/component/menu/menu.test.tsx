// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { draw } from '../../../../test/draw';
import { Menu } from './index';

/**
 * The key doubles as the text, so the marked rows can be told by their `textContent`.
 */
const entry = (key: string) => <Menu.Item key={key}>{key}</Menu.Item>;

it.each([
  { what: 'a list alone', children: ['1', '2'].map(entry), active: ['2'] },
  { what: 'entries side by side', children: [entry('2'), <hr key="-" />], active: ['2'] },
  { what: 'a list beside others', children: [entry('1'), [entry('2')]], active: [] },
  {
    what: 'an entry that is active by itself',
    children: (
      <Menu.Item key="1" activ>
        1
      </Menu.Item>
    ),
    active: ['1'],
  },
])('marks the selected of $what', ({ children, active }) => {
  // Selects by the number 2 although the keys are strings. In the nested case nothing is marked,
  // because the menu looks only at its direct children.
  draw(<Menu selectedKeys={[2]}>{children}</Menu>);
  const marked = document.querySelectorAll('.kv-menu--item__activ');
  expect([...marked].map((row) => row.textContent)).toEqual(active);
});
