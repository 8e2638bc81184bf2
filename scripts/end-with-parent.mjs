// Ends this process when the one that started it is gone: npm's shell passes no signal on, and a killed command none.
const parent = process.ppid;
setInterval(() => {
  if (process.ppid !== parent) process.kill(process.pid, 'SIGTERM');
}, 500).unref();
