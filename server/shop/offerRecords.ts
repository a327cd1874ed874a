import { type Run } from '../activities/schedule';
import { type Deeds, type Shown } from '../activities/state';
import { countSince } from '../activities/steps';
import type { Context } from '../core/Context';
import { Deed } from '../tasks/deeds';

// What several offers share

export const paidSinceStart = (context: Context, run: Run, deeds: Deeds) => countSince(context, run, deeds, Deed.PAID);
export const byId = (list: readonly (readonly [number | string, NonNullable<Shown['rows']>[string]])[]) =>
  Object.fromEntries(list);
