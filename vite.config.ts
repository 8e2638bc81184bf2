import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { tellOldBrowsers } from './scripts/tell-old-browsers.mjs';

const service = process.env.SERVICE ?? 'http://127.0.0.1:4173';

/** By the beginnings of their file names, which the build completes. Text can wait for its font: that comes last. */
const AHEAD = {
  'assets/workbench-': { injectTo: 'head', attrs: { rel: 'modulepreload' } },
  // The service leaves out these two on other pages than the dashboard.
  'assets/preferences-': { injectTo: 'head', attrs: { rel: 'modulepreload', 'data-dashboard': true } },
  'assets/dashboard-': { injectTo: 'head', attrs: { rel: 'modulepreload', 'data-dashboard': true } },
  'assets/figtree-': { injectTo: 'body', attrs: { rel: 'preload', as: 'font' } },
} as const;

/** What every start needs and the page doesn't name is fetched beside the entry and not after it. */
function preloadStart(): Plugin {
  return {
    name: 'preload-start',
    transformIndexHtml: {
      order: 'post',
      handler: (_html, { bundle = {} }) =>
        Object.entries(AHEAD).flatMap(([start, { injectTo, attrs }]) =>
          Object.keys(bundle)
            .filter((fileName) => fileName.startsWith(start))
            .map((fileName) => {
              const href = `/workbench/${fileName}`;
              return { tag: 'link', injectTo, attrs: { ...attrs, crossorigin: true, href } };
            }),
        ),
    },
  };
}

/** Every `import()` goes through our own `importPart` in place of the build tool's helper. */
function importParts(): Plugin {
  return {
    name: 'import-parts',
    apply: 'build',
    enforce: 'pre',
    load: {
      filter: { id: /^\0vite\/preload-helper\.js$/ },
      handler: () => `
        import { importPart } from '#core/late/bring-files.ts';
        export { importPart as __vitePreload };
        export const __vitePreloadThunk = async (load, files) => (await importPart(load, files))?.();`,
    },
  };
}

/** What every page begins with. */
const OF_THE_PAGE = /^assets\/(rolldown-runtime|react|index|workbench)-/;

/** Nearly all of these files runs at every start: read whole, on a thread of its own, they don't hold up the page. */
function compileAhead(): Plugin {
  return {
    name: 'compile-ahead',
    generateBundle: {
      order: 'post', // the browser looks for the word in the first line alone
      handler(_options, bundle) {
        for (const chunk of Object.values(bundle)) {
          if (chunk.type !== 'chunk' || !/^assets\/(react|index|workbench|preferences|dashboard)-/.test(chunk.fileName))
            continue;
          chunk.code = `//# allFunctionsCalledOnLoad\n${chunk.code}`;
        }
      },
    },
  };
}

/** Of files that need each other one starts with constants that are still missing: better no build than such a page. */
function refuseCircles(): Plugin {
  return {
    name: 'refuse-circles',
    generateBundle(_options, bundle) {
      const done = new Set<string>();
      const follow = (file: string, path: string[]) => {
        const chunk = bundle[file];
        if (done.has(file) || chunk?.type !== 'chunk') return;
        if (path.includes(file))
          this.error(`Files need each other (merge less of them): ${path.join(' → ')} → ${file}`);
        for (const needed of chunk.imports) follow(needed, [...path, file]);
        done.add(file);
      };
      for (const file of Object.keys(bundle)) follow(file, []);
    },
  };
}

const AGENT = 'page-agent';

/** The assistant's agent writes all that it reads to the console, and uses parts of zod that only it needs. */
function tamePageAgent(): Plugin {
  return {
    name: 'tame-page-agent',
    enforce: 'pre',
    // A copy of zod of its own: what it uses of a shared one would travel with the first screen.
    async resolveId(source, importer) {
      const isOwn = importer?.endsWith(`?${AGENT}`) || (source.startsWith('zod') && importer?.includes(`/@${AGENT}/`));
      const found = isOwn && (await this.resolve(source, importer, { skipSelf: true }));
      return found ? { ...found, id: `${found.id}?${AGENT}` } : null;
    },
    transform: {
      filter: { id: /node_modules\/@page-agent\// },
      handler: (code) => `const console = new Proxy({}, { get: () => () => {} });${code}`,
    },
  };
}

/** The workbench's page. The service has vite.service.config.ts, the classroom timer hush-grove/vite.config.ts. */
export default defineConfig({
  base: '/workbench/',
  plugins: [
    react(),
    tailwindcss(),
    tellOldBrowsers,
    preloadStart(),
    importParts(),
    compileAhead(),
    refuseCircles(),
    tamePageAgent(),
  ],
  server: { proxy: { '^/(?!workbench)': { target: service, changeOrigin: false } } },
  build: {
    outDir: 'dist/workbench',
    emptyOutDir: true,
    target: 'es2022',
    modulePreload: {
      polyfill: false,
      // Of a part every file is named that the page's head doesn't name, also when it has but one.
      resolveDependencies: (part, files, { hostType }) =>
        hostType === 'html' ? files : (files.length > 0 ? files : [part]).filter((file) => !OF_THE_PAGE.test(file)),
    },
    rolldownOptions: {
      output: {
        // The first screen brings a list of these names along: those that tell of every page would be 3 kB of it.
        chunkFileNames: ({ name }) => `assets/${name.replace(/~.*/, '')}-[hash].js`,
        // A few files of a good size: on a slow line each further one costs more than the bytes it saves.
        codeSplitting: {
          groups: [
            { name: 'react', test: /\/node_modules\/(react|react-dom|scheduler)\// },
            { name: 'start', tags: ['$initial'] },
            { name: 'workbench', test: /\/src\/start\/Workbench\.tsx$/ }, // with everything that it needs
            // So, too, what the dashboard shows next.
            { name: 'preferences', test: /\/preferences\/use-preference\.ts$/ },
            { name: 'dashboard', test: /\/(DayCards\.tsx|PersonalTimetablePage\.tsx|dashboard\/read-ahead\.ts)$/ },
            // Follows the first screen at once: whatever a page shares with it must not draw that page's chunks along.
            { name: 'trackers', test: /\/src\/(core\/telemetry|shell\/(visual-behavior|RouteTrackers))/ },
            // What nearly every page needs comes in one piece: a page opens with a dozen files in place of forty.
            { name: 'kit', test: /\/src\/(core|roster|shell)\/|\/lucide-react\//, minShareCount: 6 },
            // Merged any further, files come to need each other, and a page finds a constant of its own undefined.
            { name: 'shared', minShareCount: 2, entriesAware: true, entriesAwareMergeThreshold: 2_000 },
          ],
        },
      },
    },
  },
});
