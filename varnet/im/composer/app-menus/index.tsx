/*
 * Shows the menus of the open app as a row at the foot of the chat. `readMenus` turns the app's
 * stored configuration into titles, addresses and entries; a menu with entries becomes a button
 * with a dropdown, one without becomes a plain link. `AppSessionMenus` observes the store, so the
 * row follows the open conversation and its configuration.
 */
import './app-menus.css';
import { Dropdown, Menu } from 'component-kit';
import { observer } from 'mobx-react';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { store } from '../../store';
import { type AppMenu, readMenus } from './read';

/**
 * Title and address stand on two lines; without an address only the title is left.
 */
const hintOf = ({ title, url }: AppMenu): string => [title, url].filter(Boolean).join('\n');

/**
 * An entry without an address does nothing when clicked. `noopener` keeps the opened page from
 * reaching this window.
 */
const open = ({ url }: AppMenu): void => {
  if (url) window.open(url, '_blank', 'noopener');
};

function SubMenu({ menu }: { menu: AppMenu }) {
  return (
    <Dropdown
      trigger="click"
      placement="topCenter"
      className="app-menu"
      overlay={
        <Menu>
          {menu.entries.map((entry, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: they have nothing else to be told apart by
            <Menu.Item key={index} onClick={() => open(entry)}>
              <span title={hintOf(entry)}>{entry.title}</span>
            </Menu.Item>
          ))}
        </Menu>
      }
    >
      <button type="button" aria-haspopup="menu">
        <SvgIcon type="icon-more" />
        <span className="one-line">{menu.title}</span>
      </button>
    </Dropdown>
  );
}

/**
 * An empty `href` would lead to the current page; `undefined` leaves the attribute out, so the
 * title shows but can't be followed.
 */
const Link = ({ menu }: { menu: AppMenu }) => (
  <a
    className="app-menu"
    href={menu.url || undefined}
    title={hintOf(menu)}
    target="_blank"
    rel="noopener noreferrer"
  >
    <SvgIcon type="iconwenjian" />
    <span className="one-line">{menu.title}</span>
  </a>
);

/** Nobody writes to an app: it has menus in place of the composer. */
export const AppSessionMenus = observer(function AppSessionMenus() {
  const { current } = store.state.session;
  const menus = readMenus(store.state.app.appInfo.get(current ?? '')?.menuConfig);
  if (menus.length === 0) return null;
  return (
    <footer className="app-menus">
      {menus.map((menu, index) => {
        // Entries take precedence: a menu that has both entries and an address opens its dropdown,
        // and the address isn't used.
        const Entry = menu.entries.length > 0 ? SubMenu : Link;
        // biome-ignore lint/suspicious/noArrayIndexKey: they have nothing else to be told apart by
        return <Entry key={index} menu={menu} />;
      })}
    </footer>
  );
});
