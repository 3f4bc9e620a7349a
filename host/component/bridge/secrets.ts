import type { MainLogic } from '../../main-logic';
import { SecretStore } from '../setting/secret-store';
import { fields, text } from '../util/read';
import { operations } from './operations';

/** Named secrets of the main page, for what must not lie on disk in the clear. */
export function secretOperations(main: MainLogic) {
  const store = new SecretStore(main.localSetting);

  return operations({
    keepSecret(data): boolean {
      const { name, value } = fields(data);
      return typeof value === 'string' && store.keep(text(name), value);
    },
    readSecret: (data): string | null => store.read(text(data)),
    removeSecret: (data): boolean => store.remove(text(data)),
  });
}
