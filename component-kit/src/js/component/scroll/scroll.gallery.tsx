/*
 * Puts thirty numbered lines into a scroll area 120 pixels high, far more than fit, so that there
 * is something to scroll.
 */
import type { Specimen } from '../../../../../gallery/entry';
import { Scroll } from './index';
import './scroll.css';

export default {
  title: ['滚动区', 'Scroll area'],
  Show: ({ words }) => (
    <div style={{ width: '100%', height: 120 }}>
      <Scroll>
        {Array.from({ length: 30 }, (_, index) => (
          <p key={words(`第${index + 1}行`, `Line ${index + 1}`)}>
            {words(`第${index + 1}行`, `Line ${index + 1}`)}
          </p>
        ))}
      </Scroll>
    </div>
  ),
} satisfies Specimen;
