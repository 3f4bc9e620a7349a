import './app-icon.css';
import { useEffect, useState } from 'react';
import { useLatest } from '../../answers/latest';
import { getImg } from '../../shared-utils/images';
import { SvgIcon } from '../svg-icon';

interface AppIconProps {
  logo_url?: string;
  /** Drawn until the logo is there, or in its place. */
  iconType?: string;
}

const NO_LOGO = 'icon-plugin_app';

export function AppIcon({ logo_url, iconType = NO_LOGO }: AppIconProps) {
  const [loaded, setLoaded] = useState(false);
  const latest = useLatest();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the logo is loaded once, at the start
  useEffect(() => {
    if (!logo_url) return;
    const loading = getImg(logo_url).then(
      () => true,
      () => false,
    );
    latest.use(loading, setLoaded);
  }, []);
  return (
    <div className="app-icon-box">
      {logo_url && loaded ? (
        <img className="app-icon" src={logo_url} alt="" />
      ) : (
        <SvgIcon type={iconType || NO_LOGO} />
      )}
    </div>
  );
}
