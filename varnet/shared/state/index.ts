export { guardState, requireAction } from './guard';
export { patch, type RecordMap, recordMap, type Value, valueMap } from './records';
