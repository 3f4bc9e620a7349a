import './app-icon.css';
import { useEffect, useState } from 'react';
import { useLatest } from '../../answers/latest';
import { loadLogo } from '../../shared-utils/images';
import { SvgIcon } from '../svg-icon';

interface AppIconProps {
  logo_url?: string;
  /** Drawn until the logo is there, or in its place. */
  iconType?: string;
}

const NO_LOGO = 'icon-plugin_app';

export function AppIcon({ logo_url, iconType = NO_LOGO }: AppIconProps) {
  const [logo, setLogo] = useState('');
  const latest = useLatest();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the logo is loaded once, at the start
  useEffect(() => {
    if (!logo_url) return;
    latest.use(
      loadLogo(logo_url).catch(() => ''),
      setLogo,
    );
  }, []);
  return (
    <div className="app-icon-box">
      {logo ? (
        <img className="app-icon" src={logo} alt="" />
      ) : (
        <SvgIcon type={iconType || NO_LOGO} />
      )}
    </div>
  );
}
