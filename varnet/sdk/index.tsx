/** The host of web apps. The page loads it when the first app opens. */
export { H5AppHost as default } from './host';
