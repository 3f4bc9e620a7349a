import { decoratorTool } from '../../helpers/decorator-tool';
import { Socket } from '../data-handle/main';
import {
  addCollection,
  getCollectionList,
  getCollectionMsgList,
  removeCollection,
  searchCollectionList,
} from '../fetch/collection';

const go = decoratorTool('collection');

/** Favourites: messages that the user keeps on the server. */
export class Collection extends Socket {
  readonly GoAddCollection = go('GoAddCollection', addCollection);
  readonly GoGetCollectionList = go('GoGetCollectionList', getCollectionList);
  readonly GoSearchCollectionList = go('GoSearchCollectionList', searchCollectionList);
  readonly GoGetCollectionMsgList = go('GoGetCollectionMsgList', getCollectionMsgList);
  readonly GoRemoveCollection = go('GoRemoveCollection', removeCollection);
}
