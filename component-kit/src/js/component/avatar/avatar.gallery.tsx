/*
 * Shows letter avatars for names of different lengths and scripts, an empty one included. The
 * index of a name serves as the id that picks its colour.
 */
import type { Specimen } from '../../../../../gallery/entry';
import { avatarBase64 } from './index';

const names = ['张三', '李小明', '欧阳国强', 'Emma Brown', '王', ''];

export default {
  title: ['头像', 'Letter avatars'],
  Show: () => (
    <div className="row">
      {names.map((name, id) => (
        <img
          key={name}
          src={avatarBase64(name, id, 40, 40, '16px')}
          alt={name}
          style={{ borderRadius: 'var(--radius-round)' }}
        />
      ))}
    </div>
  ),
} satisfies Specimen;
