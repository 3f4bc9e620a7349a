import { useLayoutEffect, useRef } from 'react';
import { conferenceBase } from '../media/door';

interface MediaBoxProps {
  /** The stream's id. */
  id: string;
  className: string;
}

/** Shows the element that plays a stream, and puts it back into the hidden box afterwards. */
export function MediaBox({ id, className }: MediaBoxProps) {
  const box = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const media = conferenceBase();
    media.videoMoveTo(id, box.current, { autoCreated: true });
    return () => media.videoMoveTo(id);
  }, [id]);
  return <div ref={box} className={className} />;
}
