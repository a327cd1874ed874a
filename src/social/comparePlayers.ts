import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { num } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { Messages } from '../generated/proto/messages';

type Info = Messages['ProtoPlayer.PlayerCompareInfo'];

/**
 * Row of the comparison: the player's value, the other player's value, maximum of the bar, text ids of title and value,
 * and the id of the game function that must be unlocked before the value is shown (-1 for none).
 */
export type Comparison = [own: number, other: number, most: number, title: TextId, value: TextId | -1, gate: number];

const HIGHEST_REPUTATION = 30;

/** In a row: no text for the value, or no function that must be unlocked. */
export const NONE = -1;

/** Number of rows in which the column is neither 0 nor empty. */
const countMarked = (rows: readonly object[], column: string) =>
  rows.filter((row) => ![0, '0', '', undefined].includes((row as Record<string, number | string>)[column])).length;
const rowCount = (table: Parameters<typeof TemplateReader.getTemplateArray>[0]) =>
  TemplateReader.getTemplateArray(table).length;
const beastLevel = (id: number) => TemplateReader.getTemplateById(TemplateReader.HORSELV, id)?.lv ?? 0;

/** Compares the progress of two players: power, heroes, troops, titles, reputation, temple, beasts, drum, town, legion. */
export function comparePlayers(own: Info, other: Info): Comparison[] {
  const row = (
    value: (info: Info) => number,
    barMaximum: number,
    title: TextId,
    valueText: TextId | -1,
    neededFunction: number,
  ): Comparison => [value(own), value(other), barMaximum, title, valueText, neededFunction];
  const reputationLevels =
    TemplateReader.getTemplateById(TemplateReader.REPUTATION, rowCount(TemplateReader.REPUTATION))?.lv ?? 0;
  return [
    // For each row: the compared value, the value at which its bar is full, the texts of title and value, and the
    // function that must be unlocked.
    row((info) => num(info.power), num(own.power) + num(other.power), 1012011, NONE, NONE),
    row((info) => info.heroMaxNum, Math.max(own.heroMaxNum, other.heroMaxNum), Text.HERO_UNITS, 1012001, NONE),
    row((info) => info.armyMaxNum, rowCount(TemplateReader.ARMY), Text.TROOP_UNITS, 1012002, F.HOME_CAMP),
    row(
      (info) => info.titleNum,
      countMarked(TemplateReader.getTemplateArray(TemplateReader.HEAD_FRAME), 'show'),
      1012014,
      1012003,
      F.HEAD_FRAME,
    ),
    row((info) => info.prestigeLv, Math.min(reputationLevels, HIGHEST_REPUTATION), 1012015, 1012004, F.REPUTATION),
    row((info) => info.weaponLv, rowCount(TemplateReader.TEMPLE_LEVEL), 1012016, 1012005, F.TEMPLE_ARTIFACT),
    row(
      (info) => beastLevel(info.horseLv),
      beastLevel(rowCount(TemplateReader.HORSELV)),
      1012017,
      1012006,
      F.TEMPLE_GODBEAST,
    ),
    row(
      (info) => info.horseNum,
      countMarked(TemplateReader.getTemplateArray(TemplateReader.HORSE), 'isShow'),
      1012018,
      1012007,
      F.TEMPLE_GODBEAST,
    ),
    row((info) => info.zhanguLv, rowCount(TemplateReader.ZHANGU), 1012019, 1012008, F.TEMPLE_DRUM),
    row((info) => info.prosperityLv, rowCount(TemplateReader.BUILDING_BOOM), 1012020, 1012009, F.HOME_BOOM),
    row((info) => info.factionLv, rowCount(TemplateReader.FACTION_LV), 1012022, 1012010, F.LEGION),
  ];
}
