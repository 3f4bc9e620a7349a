import dayjs from 'dayjs';
import settings from '../../../settings.json';
import { mainAction } from '../page';
import { addUrlQuery } from '../values/address';

const NEARLY_EXPIRED_MS = 60_000;
const EXPIRY = /[?&|]e=(\d{8}T\d{4}(?:\d\d)?)(?!\d)/;

/** Completes an address that was written without its protocol. Says nothing about whether it is safe to open. */
export function supUrlProtocol(address: string): string {
  if (address.startsWith('//')) return `https:${address}`;
  return !address || /^\w+:\/\//.test(address) ? address : `http://${address}`;
}

/** Fills in the host names that the login knows. */
export const preprocessUrl = (address: string): string =>
  mainAction()?.loginInfo.preprocessUrl(address) ?? address;

/** The address of a file, or an empty text when it expires within a minute and has to be fetched again. */
export function verifyFileUrl(address = ''): string {
  const expiry = dayjs(EXPIRY.exec(address)?.[1] ?? null);
  return expiry.diff() < NEARLY_EXPIRED_MS ? '' : address;
}

/** The page of the web map that names a place; an empty text where the organisation has no map. */
export const getWebMapUrl = (name: string, longitude: unknown, latitude: unknown): string =>
  settings.webMap &&
  addUrlQuery({ lng: longitude, lat: latitude, name }, `${settings.webMap}/regeo`);
