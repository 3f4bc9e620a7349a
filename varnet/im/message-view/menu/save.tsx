/*
 * Makes the menu item that saves a file, whose address may arrive while the menu is open.
 * `saveItem` puts the address into an observable box and asks for it if it is empty. The title and
 * the `disable` getter both read that box, so the item comes alive when the answer fills it.
 */
import { observable, runInAction } from 'mobx';
import { observer } from 'mobx-react';
import { getText } from '../../../shared/lang';
import { mainAction } from '../../../shared/page';
import { text } from '../../../shared/values/read';
import { DownloadLink } from '../bubbles/files/file-actions';
import type { MenuFile } from './file';
import type { MenuItem, Subject } from './subject';

/**
 * `address` is the box and not its value, so that `SaveLink` reads it while rendering and is drawn
 * again when it changes.
 */
interface SaveLinkProps {
  file: MenuFile;
  address: { get(): string };
}

/** Without an address there is nothing to follow yet. */
const SaveLink = observer(function SaveLink({ file, address }: SaveLinkProps) {
  const title = getText('messagePageNav.save', '另存为');
  if (!address.get()) return title;
  return (
    <DownloadLink {...file} className="use-menu" title="" address={address.get()}>
      {title}
    </DownloadLink>
  );
});

/** Saves the file under the pointer. It can be chosen once its address is known. */
export function saveItem({ file, sender }: Subject): MenuItem[] {
  if (!file) return [];
  const key = 'save';
  // A file that is still being downloaded gets a disabled item, and no address is requested for
  // it.
  if (file.isComing) {
    return [{ key, title: getText('messageMenu.saving', '存储中...'), disable: true }];
  }
  const address = observable.box(file.address);
  if (!file.address) {
    // An answer without a usable `url` leaves the box empty, and the item stays disabled.
    const query = { fuid: sender.uid, fid: file.fid, cachePriority: true };
    void mainAction()
      ?.file.getFile(query)
      .then(({ url }) => runInAction(() => address.set(text(url) ?? '')));
  }
  return [
    {
      key,
      title: <SaveLink file={file} address={address} />,
      // A getter, so the value is worked out at each reading. A plain property would keep the
      // state from when the menu was built.
      get disable() {
        return address.get() === '';
      },
    },
  ];
}
