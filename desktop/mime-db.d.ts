declare module 'mime-db' {
  const types: Record<string, { extensions?: readonly string[] }>;
  export default types;
}
