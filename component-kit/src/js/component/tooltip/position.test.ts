/*
 * Checks the point of every placement for one anchor and one tip. The expected lines follow the
 * order of the keys in `places`, so a placement added there needs a line here.
 */
import { expect, it } from 'vitest';
import { places, tipPoint } from './position';

it('stands 10 px from the side that its placement names', () => {
  const anchor = { left: 100, top: 200, width: 80, height: 30 };
  const tip = { width: 60, height: 20 };
  const points = Object.keys(places).map((placement) => {
    const { left, top } = tipPoint(placement, anchor, tip);
    return `${placement} ${left},${top}`;
  });
  // For `top`, left is 100 + (80 - 60) / 2 = 110 and top is 200 - 20 - 10 = 170.
  expect(points).toEqual([
    'topLeft 100,170',
    'top 110,170',
    'topRight 120,170',
    'bottomLeft 100,240',
    'bottom 110,240',
    'bottomRight 120,240',
    'leftTop 30,200',
    'left 30,205',
    'leftBottom 30,210',
    'rightTop 190,200',
    'right 190,205',
    'rightBottom 190,210',
  ]);
  expect(tipPoint('elsewhere', anchor, tip)).toEqual({ left: 0, top: -30 });
});
