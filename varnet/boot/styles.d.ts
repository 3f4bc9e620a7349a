/** Style sheets that code imports land in the style sheet beside its bundle. */
declare module '*.css';
