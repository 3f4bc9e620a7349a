export { guardState } from './guard';
export { patch, type RecordMap, recordMap, type Value, valueMap } from './records';
