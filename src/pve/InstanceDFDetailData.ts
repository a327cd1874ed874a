/*
 * Adds a duel to the common panel data; it is null until assigned.
 */
import { ComPublicData } from '../core/ComPublicData';
import type { Duel } from './InstanceDFDJLogic';

export class InstanceDFDetailData extends ComPublicData {
  duel: Duel | null = null;
}
