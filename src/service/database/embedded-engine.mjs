// The embedded PostgreSQL engine, run by the service in a process of its own.
import { PGlite } from '@electric-sql/pglite';
import { PGLiteSocketServer } from '@electric-sql/pglite-socket';

const db = await PGlite.create({ dataDir: process.argv[2] });
const server = new PGLiteSocketServer({ db, port: 0, maxConnections: 20 });
await server.start();
process.send?.({ port: Number(server.getServerConn().split(':').at(-1)) });
process.on('disconnect', async () => {
  await db.close();
  process.exit(0);
});
