// Loaded before anything else, in a form that even a very old Node can read.
const [major, minor] = process.versions.node.split('.').map(Number);
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`课岚网需要 Node.js 20.19 或更新版本，当前为 ${process.versions.node}。`);
  process.exit(1);
}
