import { useLayoutEffect, useRef } from 'react';
import { conferenceBase } from '../media/door';

interface MediaBoxProps {
  /** The stream's id. */
  id: string;
  className: string;
}

/** Borrows the element that plays a stream, and hands it back to where nobody sees it. */
export function MediaBox({ id, className }: MediaBoxProps) {
  const box = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const media = conferenceBase();
    media.videoMoveTo(id, box.current, { autoCreated: true });
    return () => media.videoMoveTo(id);
  }, [id]);
  return <div ref={box} className={className} />;
}
