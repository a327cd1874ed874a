import { ActivityLogic } from '../activity/ActivityLogic';
import { attributeValue, parseAttributes, propName } from '../core/attr';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { dayOfRun } from '../core/day';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { CharData } from './CharData';
import { HBuffLogic } from './HBuffLogic';
import { ExpBonus } from './rules';

type Item = UiOf<'PlayerHead/bonus'>;

/** Plan of the activity that gives a bonus for each day of the season. */
const SEASON_PLAN = 83;
/** The name in an entry that belongs to the season. */
const SEASON_ENTRY = 'cross';
const SEPARATOR_TEXT = 105079;
/** Number of the entry for the bonus of the ruling dynasty. */
const DYNASTY = 3;
const DYNASTY_BUFF = 2001;
/** Pages of the controller `c_state`: the kinds of bonuses. */
enum Entry {
  LASTING,
  OF_SEASON,
  BUFF,
}
const GREEN = '#54FFA0';
const FOREVER = 'forever';

interface LastingBonus {
  number: number;
  name: string;
  text: string;
  help: string;
}

interface SeasonBonus {
  name?: string;
  help?: string;
  buffId: string;
}

/** The bonus that the season gives today. Each day has another one. */
const TODAYS_BONUS = 'today';
type Bonus = LastingBonus | SeasonBonus | typeof TODAYS_BONUS;

/**
 * The page of the profile with the player's bonuses, in two lists. The first has those from the world and from the
 * season (contest of four servers), as described in the setting `BONUSES` and in the table of the season. A bonus of
 * the season is the first attribute of a buff. The second list has the buffs from used items with the time that they
 * have left.
 */
export class BonusLists {
  private bonuses: Bonus[] = [];
  private buffs: [id: string, end: number][] = [];

  constructor(private readonly view: UiOf<'PlayerHead/PlayerHead'>) {
    view.getChild('lst_AT').setRenderer(this, this.renderAt);
    view.getChild('lst_AT1').setRenderer(this, this.BuffRender);
  }

  show(): void {
    this.view.getChild('lst_AT').numItems = this.getlstAtLength();
    this.showBuffs();
  }

  stop(): void {
    timer.clearAll(this);
  }

  /** Collects the bonuses of the first list, and returns their number. */
  getlstAtLength(): number {
    const hasDynasty = FunctionManage.inst.IsOpen(FunctionManageIdx.DYNASTY_HEGMONY);
    const entries = splitList(TemplateReader.getGameConfig(Setting.BONUSES));
    const lastingBonuses = entries.filter((entry) => numberOf(entry) !== DYNASTY || hasDynasty).map(readBonus);
    this.bonuses = [...lastingBonuses, ...bonusesOfSeason()];
    return this.bonuses.length;
  }

  /** Draws an entry of the first list. */
  private renderAt(index: number, item: Item): void {
    const bonus = this.bonuses[index];
    if (bonus === TODAYS_BONUS) this.showSeason(item, bonusOfDay());
    else if ('buffId' in bonus) this.showSeason(item, bonus);
    else this.showLasting(item, bonus);
  }

  /** Draws a lasting bonus: its name, what it improves, by how much, and a help button. */
  private showLasting(item: Item, { number, name, text, help }: LastingBonus): void {
    item.setPage('c_state', Entry.LASTING);
    item.getChild('text_name').text = name;
    item.getChild('text_show').text = text;
    const value = item.getChild('text_percent');
    const isForExperience = number === ExpBonus.WORLD_LEVEL || number === ExpBonus.SERVER_LEVEL;
    if (!isForExperience) {
      value.text = number === DYNASTY ? dynastyBonus() : '';
      this.showHelp(item, help);
      return;
    }
    value.color = GREEN;
    value.text = `+${CharData.getAddPer(number) / 100}%`;
    // The help text says how far behind the world level a player must be.
    const levelsBehindWorld = CharData.getWorldExpEffectMinLv(CharData.lv)?.minLv;
    this.showHelp(item, help, levelsBehindWorld === undefined ? [] : [levelsBehindWorld]);
  }

  /** Draws a bonus of the season with the first attribute of its buff. */
  private showSeason(item: Item, { name, help, buffId }: SeasonBonus): void {
    const buff = TemplateReader.getTemplateById('HBuff', buffId);
    item.setPage('c_state', Entry.OF_SEASON);
    item.getChild('text_name').text = name ?? '';
    const [attribute, value] = firstAttributeOf(buff);
    item.getChild('text_show').text = attribute;
    item.getChild('text_percent').color = GREEN;
    item.getChild('text_percent').text = value;
    this.showHelp(item, help);
  }

  /** Shows the button that explains a bonus. `values` are inserted into the help text. */
  private showHelp(item: Item, text: string | undefined, values: unknown[] = []): void {
    const button = item.getChild('btn_tips');
    button.offAll(this);
    button.visible = !!text;
    if (!text) return;
    button.onClick(this, () =>
      openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
        str: TemplateReader.getLanguageById2(text, ...values),
        button,
      }),
    );
  }

  // Bonuses from used items

  /** Lists the buffs from used items, and counts down the time that they have left. */
  showBuffs(): void {
    timer.clear(this, this.countDown);
    this.buffs = Object.entries(HBuffLogic.m_pData);
    this.view.getChild('lst_AT1').numItems = this.buffs.length;
    this.view.getChild('text_noItems').visible = !this.buffs.length;
    const hasEndingBuff = this.buffs.some(([, end]) => end > 0);
    if (hasEndingBuff) timer.loop(1000, this, this.countDown);
  }

  /** Draws a buff with the texts of the item that gives it. Buffs without an item have their own texts. */
  private BuffRender(index: number, item: Item): void {
    const [id] = this.buffs[index];
    const buff = TemplateReader.getTemplateById('HBuff', id);
    const usedItem = buff?.item ? TemplateReader.getTemplateById('Item', buff.item) : undefined;
    const texts = usedItem ?? buff;
    item.setPage('c_state', Entry.BUFF);
    item.getChild('text_name').text = texts?.name ?? '';
    item.getChild('text_des').text = texts?.desc ?? '';
    this.showTime(index, item);
  }

  private showTime(index: number, item: Item): void {
    const [, end] = this.buffs[index];
    const secondsLeft = Math.max(end / 1000 - CharData.time, 0);
    item.getChild('text_time').text = end < 0 ? FOREVER : ComFunConfig.frameTime(secondsLeft);
  }

  /** Called each second: updates the times, and removes buffs that have ended. */
  private countDown(): void {
    const endedBuffs = this.buffs.filter(([, end]) => end > 0 && end / 1000 <= CharData.time);
    for (const [id] of endedBuffs) delete HBuffLogic.m_pData[id];
    if (endedBuffs.length) this.showBuffs();
    else this.view.getChild('lst_AT1').children.forEach((item, index) => this.showTime(index, item as Item));
  }
}

/**
 * The table row of the present season (contest of four servers). Seasons after the last row use the last row. Before a
 * season the first row is used, because the bonuses of the day are the same in all rows.
 */
function seasonRow() {
  const season = CrossServerLogic.inst.getSeason() || 1;
  return TemplateReader.getTemplateById('Scope', season) ?? TemplateReader.getTemplateArray('Scope').at(-1);
}

const numberOf = (entry: string): number => Number(entry.split('_')[0]);

/**
 * Reads a bonus from the setting `BONUSES`: "number_name_text_help text". A bonus of the season has the form
 * "number_cross_title_help text_source_buff", with the source "83" if it changes each day.
 */
function readBonus(entry: string): Bonus {
  const [number, name, text, help, source, buffId] = entry.split('_');
  if (name !== SEASON_ENTRY) return { number: Number(number), name, text, help };
  const changesDaily = source === String(SEASON_PLAN);
  return changesDaily ? TODAYS_BONUS : { name: TemplateReader.getLanguageById(text), help, buffId };
}

/** Name and value of the first attribute that a buff improves. */
function firstAttributeOf(buff: RowOf<'HBuff'> | null | undefined): [name: string, value: string] {
  const title = buff?.title ?? '';
  const [first] = Object.entries(parseAttributes(buff?.props || buff?.prop || ''));
  if (!first) return [title, ''];
  const [key, attribute] = first;
  // Buffs with their attributes in `prop`, not in `props`, have their own title for what they improve.
  return [buff?.props ? propName(key, attribute.type) : title, attributeValue(attribute)];
}

/** The bonuses of the season: one that changes each day, and those that last the whole season. */
function bonusesOfSeason(): Bonus[] {
  const season = seasonRow();
  if (!season) return [];
  const hasDailyBonus = !!ActivityLogic.inst.getDataByPlanID(SEASON_PLAN);
  const buffs = CrossServerLogic.inst.isCrossService() ? splitList(season.buff) : [];
  const name = TemplateReader.getLanguageById(season.title);
  const help = String(season.helpdesc);
  return [...(hasDailyBonus ? ([TODAYS_BONUS] as const) : []), ...buffs.map((buffId) => ({ name, help, buffId }))];
}

/** The bonus that the season gives today. After the last day in the table, its bonus stays. */
function bonusOfDay(): SeasonBonus {
  // The columns "day_name_help text,…" and "day_buff,…" begin with day 1 and leave out no day.
  const { buffdate2: textsByDay = '', buffdate3: buffsByDay = '' } = seasonRow() ?? {};
  const start = ActivityLogic.inst.getDataByPlanID(SEASON_PLAN)?.startTime ?? CharData.time;
  const lastDay = buffsByDay.split(',').length;
  const day = Math.min(dayOfRun(start, CharData.time), lastDay);
  const [, buffId] = entryOfDay(buffsByDay, day);
  const [, name, help] = entryOfDay(textsByDay, day);
  return { name, help, buffId };
}

/** Parts of the entry for a day. */
const entryOfDay = (column: string, day: number): string[] => column.split(',')[day - 1]?.split('_') ?? [];

/** What the ruling dynasty gives to the player. The values are 0 if the king belongs to another legion. */
function dynastyBonus(): string {
  const separator = TemplateReader.getLanguageById(SEPARATOR_TEXT);
  return splitList(TemplateReader.getTemplateById('HBuff', DYNASTY_BUFF)?.prop)
    .map((entry) => {
      const [key, value] = entry.split('_');
      const percent = (CharData.selffactionadd * Number(value)) / 100;
      return `[color=#CDEBF2]${TemplateReader.getPropertyToName(key)}${separator}[/color]${percent}%`;
    })
    .join(' ');
}
