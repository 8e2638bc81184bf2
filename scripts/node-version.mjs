// Imported first, before anything that an old Node could not even read.
const [major, minor] = process.versions.node.split('.').map(Number);
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`课岚网需要 Node.js 20.19 或更新版本，当前为 ${process.versions.node}。`);
  process.exit(1);
}
