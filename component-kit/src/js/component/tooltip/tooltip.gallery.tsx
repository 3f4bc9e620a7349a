/*
 * Shows a button with a tip for each placement, and one whose tip outlasts the pointer by a
 * second. The buttons are made from the keys of `places`, so a new placement appears here by
 * itself.
 */
import type { Specimen } from '../../../../../gallery/entry';
import { Button } from '../button';
import { Tooltip, TooltipHook } from './index';
import { places, type TipPlacement } from './position';

export default {
  title: ['提示', 'Tips'],
  Show: ({ words }) => {
    const title = words(
      '工作状态：会议中，15:30 结束',
      'In a meeting until 15:30, back at the desk after a short break',
    );
    // `Object.keys` is typed as plain strings, hence the cast.
    return (
      <div className="row">
        {(Object.keys(places) as TipPlacement[]).map((placement) => (
          <Tooltip key={placement} title={title} placement={placement}>
            <Button size="small">{placement}</Button>
          </Tooltip>
        ))}
        <TooltipHook title={title}>
          <Button size="small">{words('留一秒钟', 'Stays a second')}</Button>
        </TooltipHook>
      </div>
    );
  },
} satisfies Specimen;
