import { useEffect } from 'react';
import { packConfig } from '../../shared/app-config';
import { asset } from '../../shared/public-path';

const PERIOD = 1000;
const PLAIN = 'img/favicon.png';
const MARKED = 'img/favicon-badge.png';

function setFavicon(name: string): void {
  document.getElementById('favicon')?.setAttribute('href', asset(name));
}

/** In a browser the tab itself tells of unread messages; 0 stops it. */
export function useBlinkingTitle(total: number | string): void {
  useEffect(() => {
    if (packConfig.isDesktop) return;
    const title = packConfig.main.webTitle || document.title;
    const showPlain = () => {
      document.title = title;
      setFavicon(PLAIN);
    };
    showPlain();
    if (!total) return;
    let tick = 0;
    const timer = setInterval(() => {
      if (tick % 2 === 0) {
        document.title = `${title}(${total})`;
        setFavicon(MARKED);
      } else {
        showPlain();
      }
      tick += 1;
    }, PERIOD);
    return () => {
      clearInterval(timer);
      showPlain();
    };
  }, [total]);
}
