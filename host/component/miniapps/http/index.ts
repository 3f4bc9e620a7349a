import { downloadAsync } from './download';
import { encodeForm } from './form';
import type { Headers } from './headers';
import type { MultipartData } from './multipart';
import { type RequestOK, type RequestOptions, requestAsync } from './request';

export type { Headers } from './headers';
export { MultipartData } from './multipart';
export type { RequestError, RequestOK, RequestOptions } from './request';
export { downloadAsync, encodeForm, requestAsync };

const post = <Body>(url: string, type: string, data: string): Promise<RequestOK<Body>> =>
  requestAsync({ url, method: 'POST', headers: { 'Content-Type': type }, data, retType: 'json' });

export const postJsonAsync = <Body = unknown>(url: string, record: object) =>
  post<Body>(url, 'application/json', JSON.stringify(record));

export const postFormAsync = <Body = unknown>(url: string, record: object) =>
  post<Body>(url, 'application/x-www-form-urlencoded', encodeForm({ ...record }));

export const postMultipartAsync = <Body = unknown>(
  url: string,
  headers: Headers | undefined,
  form: MultipartData,
  retType?: RequestOptions['retType'],
): Promise<RequestOK<Body>> =>
  requestAsync({
    url,
    method: 'POST',
    headers: { ...headers, 'Content-Type': form.contentType },
    data: form.toBytes(),
    retType,
  });

/** The same for callers that would rather be called back: their two functions come last. */
export const request = calledBack(requestAsync);
export const download = calledBack(downloadAsync);
export const postJson = calledBack(postJsonAsync);
export const postForm = calledBack(postFormAsync);
export const postMultipart = calledBack(postMultipartAsync);

type Callbacks<Result> = [success: (result: Result) => void, failure: (reason: unknown) => void];

function calledBack<Args extends unknown[], Result>(act: (...args: Args) => Promise<Result>) {
  return (...all: [...Args, ...Callbacks<Result>]): void => {
    const [success, failure] = all.slice(-2) as Callbacks<Result>;
    act(...(all.slice(0, -2) as Args)).then(success, failure);
  };
}
