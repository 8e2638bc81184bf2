import { defineConfig } from 'vite';

/** The service as one file for Node. With its packages inside it starts in half the time; these few must stay outside. */
const OUTSIDE = ['@node-rs/argon2', '@electric-sql/pglite', '@e965/xlsx'];

export default defineConfig({
  publicDir: false,
  ssr: { noExternal: true, external: OUTSIDE },
  build: {
    ssr: 'src/start/service/main.ts',
    outDir: 'dist/service',
    emptyOutDir: true,
    target: 'node20',
    rolldownOptions: { output: { entryFileNames: 'main.js' } },
  },
});
