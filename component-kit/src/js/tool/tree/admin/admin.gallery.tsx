/*
 * Opens either administrator picker against a server named in the page's hash, and lists the names
 * chosen there. Without a server only a hint is drawn. Otherwise a press logs in first, then
 * mounts the picker in a host of its own, and confirming carries its list back into the specimen's
 * state.
 */
import { Button, type SelectionEntry, ShowDom, type SourceProps } from 'component-kit';
import { type ComponentType, useState } from 'react';
import Tamsel from 'tamsel';
import audit from 'tamsel/audit';
import im from 'tamsel/im';
import manage from 'tamsel/manage';
import search from 'tamsel/search';
import type { Specimen, SpecimenProps } from '../../../../../../gallery/entry';
import { SourceTree } from '../wrapper';
import { AuditPlatform } from './audit-platform';
import { Backstage } from './backstage';

const SITES: Record<string, unknown> = {
  __audit: audit,
  __im: im,
  __manage: manage,
  __search: search,
};

/**
 * Names the company both in the source and in the item that the tree starts from, so the two have
 * to agree.
 */
const CID = '1';

const source = AuditPlatform({ cids: [{ cid: CID, cn_name: '明远科技有限公司', user_num: '' }] });

const Audit = (props: SourceProps) => <SourceTree {...props} api={source} init={[{ key: CID }]} />;

/** The server with the people, and who asks it, stand in the address of the page. */
const asked = new URLSearchParams(location.hash.slice(1));

/**
 * `System` and the server's address are set before the request goes out, and the token only once
 * it is answered. This runs anew at each opening.
 */
async function logIn(server: string): Promise<void> {
  const modules = { config() {}, import: async (name: string) => SITES[name] };
  Object.assign(window, { System: modules });
  Tamsel.setUrl(server);
  const answer = await Tamsel.ajax('im.login.signin', {
    account: asked.get('account'),
    encrypt_type: '1',
    encrypt_password: asked.get('password'),
  });
  // `Object` turns a missing answer into an empty object, so the token becomes undefined here
  // instead of the reading throwing.
  Tamsel.setData({ access_token: Object(answer).access_token });
}

function Show({ words }: SpecimenProps) {
  const [chosen, setChosen] = useState<SelectionEntry[]>([]);
  const server = asked.get('server');
  if (!server) {
    return (
      <p>
        {words('与服务器一起使用：', 'These need a server: ')}
        <code style={{ whiteSpace: 'nowrap' }}>npm run gallery -- --server …</code>
      </p>
    );
  }
  const open = async (Picker: ComponentType<SourceProps>, title: string) => {
    await logIn(server);
    const host = new ShowDom();
    const close = () => host.remove();
    host.init(
      <Picker
        visible
        rdom={host}
        title={title}
        onClose={close}
        onClickBtn={({ key }, list) => {
          // A button with another key just closes the picker and leaves the former choice in
          // place.
          if (key === 'ok') setChosen(list);
          close();
        }}
      />,
    );
  };
  const buttons = [
    [Audit, words('审计平台', 'Audit console')],
    [Backstage, words('管理后台', 'Management console')],
  ] as const;
  return (
    <div className="row">
      {buttons.map(([Picker, title]) => (
        <Button key={title} onClick={() => void open(Picker, title)}>
          {title}
        </Button>
      ))}
      <output>{chosen.map(({ name }) => name).join(', ')}</output>
    </div>
  );
}

export default {
  title: ['管理员选人', 'Choosing people as an administrator'],
  Show,
} satisfies Specimen;
