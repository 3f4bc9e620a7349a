/** The one place that says which system this is, so that tests can walk every system's branches. */
export { describeSystem, system } from 'desktop/system';
