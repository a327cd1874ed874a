/*
 * Counts what a player has paid since a run began, and turns pairs of id and row into the object
 * that clients are shown.
 */
import { type Run } from '../activities/schedule';
import { type RunProgress, type Shown } from '../activities/state';
import { countSince } from '../activities/steps';
import type { Context } from '../core/Context';
import { Deed } from '../tasks/deeds';

// What several offers share

export const paidSinceStart = (context: Context, run: Run, progress: RunProgress) =>
  countSince(context, run, progress, Deed.PAID);
/**
 * If an id occurs twice, the later row replaces the earlier one.
 */
export const byId = (list: readonly (readonly [number | string, NonNullable<Shown['rows']>[string]])[]) =>
  Object.fromEntries(list);
