'use strict';

// Runs before anything that an old Node can't even read: plain words in place of a bad option.
const { engines } = require('../package.json');

const wanted = engines.node
  .replace(/[^\d.]/g, '')
  .split('.')
  .map(Number);
const found = process.versions.node.split('.').map(Number);
const isOld = found[0] < wanted[0] || (found[0] === wanted[0] && found[1] < (wanted[1] || 0));
if (isOld) {
  console.error(
    `Pellin needs Node ${wanted.join('.')} or newer. This is ${process.version}, at ${process.execPath}`,
  );
  process.exit(1);
}
