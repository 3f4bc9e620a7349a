import { guid } from '../../util/guid';
import { mix, onEnumerable } from '../../util/mix';
import { geData } from '../data-handle/main/ge-data';

export class CorpUser {
  @onEnumerable
  get cid(): string {
    return geData.cid;
  }

  @onEnumerable
  get uid(): string {
    return geData.uid;
  }
}

export class Guid {
  @onEnumerable
  get trans_id(): string {
    return guid();
  }
}

/**
 * The envelope of every request. It has no values of its own: who asks, and the id of the request,
 * are read anew whenever a record that holds it is built.
 */
export class BaseRequest extends mix(CorpUser, Guid) {}

/** One for all records, since it holds nothing. */
export const req = new BaseRequest();
