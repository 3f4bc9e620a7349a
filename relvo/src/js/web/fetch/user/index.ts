export * from './config';
export * from './emoji';
export * from './password';
export * from './profile';
export * from './sticker';
export * from './train';
export * from './work-state';
