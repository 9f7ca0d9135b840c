// What npm start and npm test run first. An old Node can read this file too, and so say which one is needed.
const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);

if (major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19)) import('./run.mjs');
else {
  console.error(`Qirvane needs Node 20.19, or 22.12 and newer. This is ${process.versions.node}.
The newest is at https://nodejs.org`);
  process.exitCode = 1;
}
