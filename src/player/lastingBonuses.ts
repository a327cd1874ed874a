import { ActivityLogic } from '../activity/ActivityLogic';
import { attributeValue, parseAttributes, propName } from '../core/attr';
import { dayOfRun } from '../core/day';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { CharData } from './CharData';
import { ExpBonus } from './rules';

// Bonuses that the player has without using an item: some from the world, and more while a season (contest of four
// servers) runs.

const GREEN = '#54FFA0';

/** A bonus with the texts that the profile shows. */
export interface LastingBonus {
  name: string;
  /** Names what the bonus improves. */
  improved: string;
  value: string;
  /** Colour of `value`. Without it, the text keeps the colour of the layout. */
  color?: string;
  help?: string;
  /** Values that are inserted into the help text. */
  helpValues?: unknown[];
}

// Bonuses of the world

/** Number of the bonus that the ruling dynasty gives. */
const DYNASTY = 3;
const DYNASTY_BUFF = 2001;
const SEPARATOR_TEXT = 105079;

/** The setting `BONUSES` lists the bonuses of the world, each as "number_name_what it improves_help text". */
export function bonusesOfWorld(): LastingBonus[] {
  const hasDynasty = FunctionManage.inst.IsOpen(FunctionManageIdx.DYNASTY_HEGMONY);
  return splitList(TemplateReader.getGameConfig(Setting.BONUSES))
    .map((entry) => entry.split('_'))
    .filter(([number]) => Number(number) !== DYNASTY || hasDynasty)
    .map(([number, name, improved, help]) => ({ name, improved, help, ...valueOf(Number(number)) }));
}

/** The shown value of a bonus, with the values for the gaps in its help text. */
function valueOf(number: number): Pick<LastingBonus, 'value' | 'color' | 'helpValues'> {
  if (number === DYNASTY) return { value: dynastyBonus() };
  if (number !== ExpBonus.WORLD_LEVEL && number !== ExpBonus.SERVER_LEVEL) return { value: '' };
  // The help text says how far behind the world level a player must be.
  const levelsBehindWorld = CharData.getWorldExpEffectMinLv(CharData.lv)?.minLv;
  return {
    value: `+${CharData.getAddPer(number) / 100}%`,
    color: GREEN,
    helpValues: levelsBehindWorld === undefined ? [] : [levelsBehindWorld],
  };
}

/** What the ruling dynasty gives to the player. The values are 0 if the king belongs to another legion. */
function dynastyBonus(): string {
  const separator = TemplateReader.getLanguageById(SEPARATOR_TEXT);
  return splitList(TemplateReader.getTemplateById('HBuff', DYNASTY_BUFF)?.prop)
    .map((entry) => {
      const [key, value] = entry.split('_');
      // `selffactionadd` is 1 if the king belongs to the player's legion, otherwise 0.
      const percent = (CharData.selffactionadd * Number(value)) / 100;
      return `[color=#CDEBF2]${TemplateReader.getPropertyToName(key)}${separator}[/color]${percent}%`;
    })
    .join(' ');
}

// Bonuses of the season

/** Plan of the activity that gives another bonus on each day of the season. */
const DAILY_BONUS_PLAN = 83;

/** The bonuses of the season: one that changes each day, and those that last the whole season. */
export function bonusesOfSeason(): LastingBonus[] {
  const season = seasonRow();
  if (!season) return [];
  const name = TemplateReader.getLanguageById(season.title);
  const buffs = CrossServerLogic.inst.isCrossService() ? splitList(season.buff) : [];
  const seasonBonuses = buffs.map((buffId) => bonusOfBuff(buffId, name, String(season.helpdesc)));
  const dailyBonus = ActivityLogic.inst.getDataByPlanID(DAILY_BONUS_PLAN);
  return dailyBonus ? [bonusOfDay(season, dailyBonus.startTime), ...seasonBonuses] : seasonBonuses;
}

/**
 * The table row of the present season. Seasons after the last row use the last row. Before a season the first row is
 * used, because the bonuses of the day are the same in all rows.
 */
function seasonRow(): RowOf<'Scope'> | undefined {
  const season = CrossServerLogic.inst.getSeason() || 1;
  return TemplateReader.getTemplateById('Scope', season) ?? TemplateReader.getTemplateArray('Scope').at(-1);
}

/** The bonus that the season gives today. After the last day in the table, its bonus stays. */
function bonusOfDay({ buffdate2: textsByDay, buffdate3: buffsByDay }: RowOf<'Scope'>, start: number): LastingBonus {
  // The columns "day_name_help text,…" and "day_buff,…" begin with day 1 and leave out no day.
  const entryOf = (column: string, day: number): string[] => column.split(',')[day - 1]?.split('_') ?? [];
  const lastDay = buffsByDay.split(',').length;
  const today = Math.min(dayOfRun(start, CharData.time), lastDay);
  const [, buffId] = entryOf(buffsByDay, today);
  const [, name, help] = entryOf(textsByDay, today);
  return bonusOfBuff(buffId, name ?? '', help);
}

/** A bonus of the season improves the first attribute of a buff. */
function bonusOfBuff(buffId: string, name: string, help: string | undefined): LastingBonus {
  const buff = TemplateReader.getTemplateById('HBuff', buffId);
  const title = buff?.title ?? '';
  const [first] = Object.entries(parseAttributes(buff?.props || buff?.prop || ''));
  if (!first) return { name, improved: title, value: '', help };
  const [key, attribute] = first;
  // Buffs with their attributes in `prop`, not in `props`, have their own title for what they improve.
  const improved = buff?.props ? propName(key, attribute.type) : title;
  return { name, improved, value: attributeValue(attribute), color: GREEN, help };
}
