import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { checkinAccess, checkinIds } from './checkin/access-cases.ts';

export const gradesAccess: AccessCases = { ...checkinAccess };

export const gradesIds = async (db: Db, made: MadeClass) => ({ ...(await checkinIds(db, made)) });
