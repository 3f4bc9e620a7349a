/*
 * Answers the network calls of a mini-app: plain requests, a sign-on, downloads and uploads. The
 * handlers pick what they need out of untyped data and do the costly part inside a queue kept per
 * app, where calls beyond the limit wait for a turn. Requests, sign-on and downloads share the ten
 * places of `asking`; uploads have two of their own, so they don't hold up the rest.
 */
import { readFile } from 'node:fs/promises';
import { fields, text } from '../../util/read';
import {
  downloadAsync,
  encodeForm,
  type Headers,
  MultipartData,
  postMultipartAsync,
  requestAsync,
} from '../http';
import { makeTxid } from '../txid';
import { readablePath, writablePath } from './allowed-paths';
import { badParams, type Handlers, requireText } from './handler';
import { asking, turns } from './turns';

/** Each upload holds its whole file in memory. */
const uploading = turns(2);

export const network: Handlers = {
  async 'biz.network.request'(given, app) {
    const { url, method, header, data } = fields(given);
    // The comparison is exact: "get" or a missing method is refused too, before the call takes up
    // a turn.
    if (method !== 'GET' && method !== 'POST') throw badParams();
    const request = {
      url: text(url),
      method,
      headers: { ...(method === 'POST' ? typed : fields)(header), Connection: 'keep-alive' },
      ...(data != null && { data: requireText(data) }),
    };
    const { body, statusCode, headers } = await asking(app, () => requestAsync(request));
    return { data: body, statusCode, header: headers };
  },

  async 'biz.network.login'(_data, app) {
    app.log('sso start');
    const query = encodeForm({ ...(await app.authParams()) });
    const url = `${app.startParams.web_open}/v1/sso/sign_in?${query}`;
    const { body } = await asking(app, () => requestAsync({ url, retType: 'json' }));
    const { err_code, params } = fields(body);
    // Only the text "0" counts as success; a number 0 or a missing code ends here as well.
    if (err_code !== '0') throw new Error(`sso error ${err_code}`);
    const { appid, msgSignature, timeStamp, nonce, encrypt } = fields(params);
    // Only these five go to the app, not whatever else the server sent.
    return { appid, msgSignature, timeStamp, nonce, encrypt };
  },

  async 'biz.networkd.downloadFile'(data, app) {
    const { url, filePath, header } = fields(data);
    // Settled before the wait for a turn, so a path that `writablePath` refuses fails without any
    // request.
    const target = filePath
      ? writablePath(filePath, app)
      : app.getTempFilePath(`${makeTxid()}.tmp`);
    const headers = await asking(app, () => downloadAsync(text(url), fields(header), target));
    return { tempFilePath: target, filePath, header: headers };
  },

  async 'biz.networkd.uploadFile'(data, app) {
    const { url, filePath, header, name, formData } = fields(data);
    const path = readablePath(filePath, app);
    // The file is read only once the turn has come. Waiting uploads hold just a path, which keeps
    // it to two files in memory for each app.
    const { body, statusCode } = await uploading(app, async () => {
      const form = new MultipartData();
      form.appendMap(fields(formData));
      form.appendFile(text(name), await readFile(path), path);
      form.end();
      return postMultipartAsync(text(url), fields(header), form);
    });
    return { data: body, statusCode };
  },
};

/** An app that names no type for what it posts means JSON. */
const typed = (header: unknown): Headers =>
  Object.fromEntries(
    Object.entries(fields(header)).map(([name, value]) =>
      value === '' && /^content-type$/i.test(name) ? [name, 'application/json'] : [name, value],
    ),
  );
