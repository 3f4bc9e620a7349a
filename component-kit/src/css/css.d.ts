/**
 * Lets imports of style sheets pass the type checker, without types of their own.
 */
declare module '*.css';
