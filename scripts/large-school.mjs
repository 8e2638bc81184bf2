// Fills the empty database of DATA_DIR or DATABASE_URL with a large school after three years, which takes minutes. Its
// people are signed in already: whose cookie is `kelan_session=large-school-7` is the seventh teacher.
import { runnerImport } from 'vite';

const { module } = await runnerImport('./src/start/service/large-school.ts', { configFile: false, logLevel: 'error' });
await module.fillWithLargeSchool(module.readSettings());
