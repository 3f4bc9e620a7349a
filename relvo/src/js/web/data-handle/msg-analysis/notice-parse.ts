import { get } from 'lodash-es';
import type { PushDescriptor } from '../../../types';
import { msgParse } from './msg-parse';

/** Reads a pass-through notice (command 10024); `req` is the push with its notice parsed. */
export function noticeParse(push: unknown) {
  const req = msgParse(push, ['notice']);
  return {
    protocol: get(req, 'notice.protocol') as unknown,
    event: get(req, 'notice.content.event') as unknown,
    req,
  };
}

/** The descriptor with a transform that hands on the push with its notice parsed. */
export const noticeFnData = (descriptor: PushDescriptor): PushDescriptor => ({
  ...descriptor,
  fnData: (push) => noticeParse(push).req,
});
