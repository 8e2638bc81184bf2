import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type OutsideSettings, readOutsideSettings, siteAddressOf } from './outside-settings.ts';

/** This file in src/service and the built service in dist/service lie equally deep. */
export const PROJECT_FOLDER = fileURLToPath(new URL('../../', import.meta.url));

export interface Settings extends OutsideSettings {
  port: number;
  host: string;
  /** Where the service answers on its own machine. */
  ownAddress: string;
  /** Where people open the workbench, for links that they get by mail. */
  siteAddress: string;
  dataDir: string;
  /** A PostgreSQL server; without it the service starts its own engine in the data folder. */
  databaseUrl: string | undefined;
  /** Seals what is secret in the database; without it a file in the data folder does. */
  secretKey: string | undefined;
  /** Who opens the operators' console first; from then on its administrators add others there. */
  operatorPhone: string | undefined;
  /** Sign-on servers in the school's own network, as `id.school.lan:8443`: any other must be public. */
  ssoHosts: string[];
  /** The language model behind the assistant; without it a script stands in. */
  model: ModelSettings | undefined;
}

/** Any service that answers chat completions; `address` ends before `/chat/completions`. */
export interface ModelSettings {
  address: string;
  name: string;
  key: string | undefined;
}

const withoutLastSlash = (address: string) => address.replace(/\/+$/, '');

/** Listening everywhere, the service answers on this machine, too; the wildcard itself is no address to open. */
export const isAnyAddress = (host: string) => /^(0\.0\.0\.0|::)$/.test(host);

/** Throws `WrongSetting`, which ends the start: whoever asks later gets an answer. */
export function readSettings(environment: NodeJS.ProcessEnv = process.env): Settings {
  const port = Number(environment.PORT || 4173) || Number.NaN; // 0 would be any port: nobody would know which
  const host = environment.HOST || '127.0.0.1';
  const place = isAnyAddress(host) ? '127.0.0.1' : host;
  const ownAddress = `http://${place.includes(':') ? `[${place}]` : place}:${port}`;
  return {
    port,
    host,
    ownAddress,
    siteAddress: siteAddressOf(environment) ?? ownAddress,
    dataDir: resolve(environment.DATA_DIR || 'data'),
    databaseUrl: environment.DATABASE_URL || undefined,
    secretKey: environment.SECRET_KEY || undefined,
    operatorPhone: environment.OPERATOR_PHONE || undefined,
    ssoHosts: (environment.SSO_HOSTS ?? '').split(/[\s,]+/).filter(Boolean),
    model: environment.MODEL_URL
      ? {
          address: withoutLastSlash(environment.MODEL_URL),
          name: environment.MODEL_NAME || 'default',
          key: environment.MODEL_KEY || undefined,
        }
      : undefined,
    ...readOutsideSettings(environment),
  };
}
