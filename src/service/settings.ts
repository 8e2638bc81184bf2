import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

/** This file in src/service and the built service in dist/service lie equally deep. */
export const PROJECT_FOLDER = fileURLToPath(new URL('../../', import.meta.url));

export interface Settings {
  port: number;
  host: string;
  dataDir: string;
  /** A PostgreSQL server; without it the service starts its own engine in the data folder. */
  databaseUrl: string | undefined;
  /** Who opens the operators' console first; from then on its administrators add others there. */
  operatorPhone: string | undefined;
  /** The language model behind the assistant; without it a script stands in. */
  model: ModelSettings | undefined;
}

/** Any service that answers chat completions; `address` ends before `/chat/completions`. */
export interface ModelSettings {
  address: string;
  name: string;
  key: string | undefined;
}

export function readSettings(environment: NodeJS.ProcessEnv = process.env): Settings {
  return {
    port: Number(environment.PORT || 4173),
    host: environment.HOST || '127.0.0.1',
    dataDir: resolve(environment.DATA_DIR || 'data'),
    databaseUrl: environment.DATABASE_URL || undefined,
    operatorPhone: environment.OPERATOR_PHONE || undefined,
    model: environment.MODEL_URL
      ? {
          address: environment.MODEL_URL.replace(/\/+$/, ''),
          name: environment.MODEL_NAME || 'default',
          key: environment.MODEL_KEY || undefined,
        }
      : undefined,
  };
}
