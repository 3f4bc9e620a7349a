/*
 * Shows a sticker's picture, or an icon while there is none. The address is looked up once the
 * sticker is shown, and kept in state, so hiding and showing again doesn't repeat the lookup.
 */
import { useEffect, useState } from 'react';
import { useLatest } from '../../../shared/answers/latest';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { findPicture } from '../../message-view/preview/picture-address';

interface StickerImageProps {
  mid: string;
  name: string;
  isShown: boolean;
}

/** A sticker's picture. One that couldn't be had is asked for again at the next opening. */
export function StickerImage({ mid, name, isShown }: StickerImageProps) {
  // Undefined until an answer comes, '' when the picture failed: the icons differ, yet both count
  // as missing.
  const [url, setUrl] = useState<string>();
  const latest = useLatest();
  useEffect(() => {
    if (!isShown || url) return;
    void latest.use(findPicture({ fid: mid, fromCache: true }), (found) => setUrl(found.url));
  }, [isShown, url, mid, latest]);
  if (!url) return <SvgIcon type={url === undefined ? 'picture' : 'picture-gone'} title={name} />;
  return <img src={url} alt={name} title={name} loading="lazy" onError={() => setUrl('')} />;
}
