import '../../preview/spinner.css';
import { classNames } from 'component-kit/class-names';
import { useEffect, useState } from 'react';
import { useReconnect } from '../../../../shared/answers/use-reconnect';
import { SvgIcon } from '../../../../shared/widgets/svg-icon';
import { useLazyLoad } from '../../item';

/** After this time the picture counts as missing. It still shows if it comes later. */
const PATIENCE_MS = 30_000;

type Stage = 'waiting' | 'loading' | 'slow' | 'shown' | 'broken';

interface CardPictureProps {
  address: string;
  /** Where the picture was found before: it then shows at once. */
  lastAddress?: string;
  className: string;
  onFound?(address: string): void;
}

/** A picture that belongs to a card. Its room is there before it. */
export function CardPicture({ address, lastAddress, className, onFound }: CardPictureProps) {
  const [stage, setStage] = useState<Stage>(address === lastAddress ? 'shown' : 'waiting');
  useLazyLoad(() => {
    if (stage === 'waiting') setStage('loading');
  });
  useEffect(() => {
    if (stage !== 'loading') return;
    const timer = setTimeout(() => setStage('slow'), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, [stage]);
  useReconnect(() => setStage('loading'), stage === 'broken');
  const isShown = stage === 'shown';
  const found = () => {
    if (isShown) return;
    setStage('shown');
    onFound?.(address);
  };
  return (
    <span className={classNames(className, !isShown && 'img-placeholder')}>
      {stage !== 'waiting' && stage !== 'broken' && (
        <img
          className="item-pic"
          src={address}
          alt=""
          onLoad={found}
          onError={() => setStage('broken')}
        />
      )}
      {!isShown && <SvgIcon type={stage === 'broken' ? 'picture-gone' : 'picture'} />}
      {stage === 'loading' && <i className="pic-spinner" />}
    </span>
  );
}
