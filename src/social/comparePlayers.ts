import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { num } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { Messages } from '../generated/proto/messages';
import { columnText } from '../core/columnText';

type Info = Messages['ProtoPlayer.PlayerCompareInfo'];

/** Row of the comparison. */
export interface Comparison {
  /** The player's value. */
  own: number;
  /** The other player's value. */
  other: number;
  /** Value at which the bar is full. */
  barMaximum: number;
  title: TextId;
  /** Text around the value, such as "Lv. 5". Without it, only the number is shown. */
  valueText?: TextId;
  /** Id of the game function that must be unlocked before the value is shown. */
  neededFunction?: number;
}

const HIGHEST_REPUTATION = 30;

const TEXTS = {
  power: { title: 1012011 },
  heroes: { title: Text.HERO_UNITS, valueText: 1012001 },
  troops: { title: Text.TROOP_UNITS, valueText: 1012002 },
  titles: { title: 1012014, valueText: 1012003 },
  reputation: { title: 1012015, valueText: 1012004 },
  artifacts: { title: 1012016, valueText: 1012005 },
  beastLevel: { title: 1012017, valueText: 1012006 },
  beasts: { title: 1012018, valueText: 1012007 },
  warDrum: { title: 1012019, valueText: 1012008 },
  prosperity: { title: 1012020, valueText: 1012009 },
  legion: { title: 1012022, valueText: 1012010 },
} as const;

/** Number of rows in which the column is neither 0 nor empty. */
const countMarked = (rows: readonly object[], column: string) =>
  rows.filter((row) => !['0', ''].includes(columnText(row, column))).length;
const rowCount = (table: Parameters<typeof TemplateReader.getTemplateArray>[0]) =>
  TemplateReader.getTemplateArray(table).length;
const beastLevel = (id: number) => TemplateReader.getTemplateById(TemplateReader.HORSELV, id)?.lv ?? 0;

/**
 * Compares the progress of two players: power, heroes, troops, titles, reputation, temple, beasts, drum, town, legion.
 */
export function comparePlayers(own: Info, other: Info): Comparison[] {
  const T = TemplateReader;
  const compare = (
    texts: Pick<Comparison, 'title' | 'valueText'>,
    valueOf: (info: Info) => number,
    barMaximum: number,
    neededFunction?: number,
  ): Comparison => ({ ...texts, own: valueOf(own), other: valueOf(other), barMaximum, neededFunction });

  // The largest values that the bars can show.
  const powerOfBoth = num(own.power) + num(other.power);
  const mostHeroes = Math.max(own.heroMaxNum, other.heroMaxNum);
  const titleCount = countMarked(T.getTemplateArray(T.HEAD_FRAME), 'show');
  const reputationLevels = T.getTemplateById(T.REPUTATION, rowCount(T.REPUTATION))?.lv ?? 0;
  const highestReputation = Math.min(reputationLevels, HIGHEST_REPUTATION);
  const highestBeastLevel = beastLevel(rowCount(T.HORSELV));
  const beastCount = countMarked(T.getTemplateArray(T.HORSE), 'isShow');

  return [
    compare(TEXTS.power, ({ power }) => num(power), powerOfBoth),
    compare(TEXTS.heroes, ({ heroMaxNum }) => heroMaxNum, mostHeroes),
    compare(TEXTS.troops, ({ armyMaxNum }) => armyMaxNum, rowCount(T.ARMY), F.HOME_CAMP),
    compare(TEXTS.titles, ({ titleNum }) => titleNum, titleCount, F.HEAD_FRAME),
    compare(TEXTS.reputation, ({ prestigeLv }) => prestigeLv, highestReputation, F.REPUTATION),
    compare(TEXTS.artifacts, ({ weaponLv }) => weaponLv, rowCount(T.TEMPLE_LEVEL), F.TEMPLE_ARTIFACT),
    compare(TEXTS.beastLevel, ({ horseLv }) => beastLevel(horseLv), highestBeastLevel, F.TEMPLE_GODBEAST),
    compare(TEXTS.beasts, ({ horseNum }) => horseNum, beastCount, F.TEMPLE_GODBEAST),
    compare(TEXTS.warDrum, ({ zhanguLv }) => zhanguLv, rowCount(T.ZHANGU), F.TEMPLE_DRUM),
    compare(TEXTS.prosperity, ({ prosperityLv }) => prosperityLv, rowCount(T.BUILDING_BOOM), F.HOME_BOOM),
    compare(TEXTS.legion, ({ factionLv }) => factionLv, rowCount(T.FACTION_LV), F.LEGION),
  ];
}
