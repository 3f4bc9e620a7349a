import { classNames } from 'component-kit/class-names';
import { sortBy } from 'lodash-es';
import { useRef } from 'react';
import type { TileData } from './order';
import { ParticipantItem } from './participant-item';

const keyOf = (data: TileData, order: number): string =>
  data === 'empty' ? `empty ${order}` : data.uid;

interface ParticipantListProps {
  list: readonly TileData[];
  isAside?: boolean;
}

/** The participants as tiles, or in the aside as rows. */
export function ParticipantList({ list, isAside = false }: ParticipantListProps) {
  const speaker = useRef<string>(undefined);
  const [first] = list;
  const isAlone = !isAside && list.length === 1 && first !== undefined;
  // Speakers follow each other in one tile, whose full screen outlasts them.
  speaker.current = isAlone ? (speaker.current ?? keyOf(first, 0)) : undefined;
  const items = list.map((data, order) => ({
    data,
    order,
    key: speaker.current ?? keyOf(data, order),
  }));
  // A tile that moves within the page loses its full screen: the style sheet moves it instead.
  const placed = isAside ? items : sortBy(items, 'key');
  return (
    <div className={classNames('pcwb-participant-list', isAside && 'is-aside')}>
      {placed.map(({ data, order, key }) => (
        <ParticipantItem
          key={key}
          data={data}
          isAside={isAside}
          style={isAside ? undefined : { order }}
        />
      ))}
    </div>
  );
}
