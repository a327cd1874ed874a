import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { LegionData } from './LegionData';

/** Picks a random entry. The first and the last are half as likely as the others. */
export const pickRandom = <T>(list: readonly T[], random = Math.random): T =>
  list[Math.round(random() * (list.length - 1))];

/** The signs that the player's legion may choose. */
export function availableSigns(): string[] {
  return LegionData.isKing()
    ? LegionData.getFlagIconID()
    : splitList(TemplateReader.getGameConfig(Setting.LEGION_SIGNS), ':');
}

/** A random flag as "background:sign:colour". */
export function randomFlag(): string {
  return [
    pickRandom(LegionData.getFlagID()),
    pickRandom(availableSigns()),
    pickRandom(LegionData.getFlagIconColor()),
  ].join(':');
}
