import { type Platform, servePlatforms } from './serve.ts';

/** Each host that the service asks, or sends people to. */
const platforms: Record<string, Platform> = {};

export const serveAllPlatforms = (port: number) => servePlatforms(platforms, port);
