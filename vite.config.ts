import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

/** The workbench's page. The service has vite.service.config.ts, the classroom timer hush-grove/vite.config.ts. */
export default defineConfig({
  base: '/workbench/',
  plugins: [react(), tailwindcss()],
  build: { outDir: 'dist/workbench', emptyOutDir: true, target: 'es2022', modulePreload: { polyfill: false } },
});
