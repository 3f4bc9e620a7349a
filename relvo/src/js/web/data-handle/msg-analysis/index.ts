export { binIntJsonParse } from './bin-int-json-parse';
export { type DecodedBody, decode } from './decode';
export { type EncodeBase, encode, type Mention, type WireBody } from './encode';
export type { ClientItem } from './encode-item';
export {
  atKeyRelation,
  dtKeyRelation,
  KeyRelation,
  rKeyRelation,
  uKeyRelation,
} from './key-relation';
export { typeConfig, typeNum2Str } from './kinds';
export { msgParse } from './msg-parse';
export { noticeFnData, noticeParse } from './notice-parse';
