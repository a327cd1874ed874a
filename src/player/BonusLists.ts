import { ActivityLogic } from '../activity/ActivityLogic';
import { attributeValue, parseAttributes, propName } from '../core/attr';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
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
/** Pages of the controller `c_state`: what the entry of a bonus shows. */
enum Entry {
  LASTING,
  OF_SEASON,
  FROM_ITEM,
}
const GREEN = '#54FFA0';
const FOREVER = 'forever';

/** Lists of the bonuses that the player has from the world, the season (contest of four servers) and used items. */
export class BonusLists {
  /** Each entry has a number, a name, a text and a help text, joined by "_". */
  private entries: string[] = [];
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

  /**
   * Collects the entries of the first list, lasting bonuses and those of the season, and returns their number. The
   * fields of an entry are joined by "_"; the first is the number of the bonus.
   */
  getlstAtLength(): number {
    const hasDynasty = FunctionManage.inst.IsOpen(FunctionManageIdx.DYNASTY_HEGMONY);
    const lasting = splitList(TemplateReader.getGameConfig(Setting.BONUSES));
    this.entries = lasting.filter((entry) => Number(entry.split('_')[0]) !== DYNASTY || hasDynasty);
    // `showSeason` reads these entries.
    const addSeasonEntry = (...fields: unknown[]) =>
      this.entries.push([this.entries.length + 1, SEASON_ENTRY, ...fields].join('_'));
    const season = seasonRow();
    const hasDailyBonus = !!season && !!ActivityLogic.inst.getDataByPlanID(SEASON_PLAN);
    // This bonus has another name and help text each day, so `showSeason` reads only the last field.
    if (hasDailyBonus) addSeasonEntry(season.id, season.helpdesc, SEASON_PLAN);
    if (season && CrossServerLogic.inst.isCrossService()) {
      for (const buff of splitList(season.buff)) addSeasonEntry(season.title, season.helpdesc, 'scope', buff);
    }
    return this.entries.length;
  }

  /**
   * Draws a lasting bonus: its name, what it improves, by how much, and a help button. Its entry has the form
   * "number_name_text_help text".
   */
  private renderAt(index: number, item: Item): void {
    const fields = this.entries[index].split('_');
    const [number, name, text, help] = fields;
    item.setPage('c_state', Entry.LASTING);
    item.getChild('text_name').text = name;
    item.getChild('text_show').text = text;
    const value = item.getChild('text_percent');
    value.text = '';
    if (name === SEASON_ENTRY) {
      this.showSeason(item, fields);
      return;
    }
    const kind = Number(number);
    const isForExperience = kind === ExpBonus.WORLD_LEVEL || kind === ExpBonus.SERVER_LEVEL;
    if (kind === DYNASTY) value.text = dynastyBonus();
    if (!isForExperience) {
      this.showHelp(item, help);
      return;
    }
    value.color = GREEN;
    value.text = `+${CharData.getAddPer(kind) / 100}%`;
    // The help text says how far behind the world level a player must be.
    const levelsBehindWorld = CharData.getWorldExpEffectMinLv(CharData.lv)?.minLv;
    this.showHelp(item, help, levelsBehindWorld === undefined ? [] : [levelsBehindWorld]);
  }

  /**
   * Draws a bonus of the season from its entry: number, "cross", title, help text, source and buff. The source is "83"
   * for the bonus that changes each day, or "scope" for one that lasts the whole season.
   */
  private showSeason(item: Item, [, , title, help, source, buffId]: string[]): void {
    const changesDaily = source === String(SEASON_PLAN);
    const bonus = changesDaily ? bonusOfDay() : { name: TemplateReader.getLanguageById(title), help, buffId };
    const buff = TemplateReader.getTemplateById('HBuff', bonus.buffId);
    item.setPage('c_state', Entry.OF_SEASON);
    item.getChild('text_name').text = bonus.name ?? '';
    const [attribute] = Object.entries(parseAttributes(buff?.props || buff?.prop || ''));
    // Buffs without `props` have their own name for what they improve.
    const showsAttribute = !!buff?.props && !!attribute;
    item.getChild('text_show').text = showsAttribute ? propName(attribute[0], attribute[1].type) : (buff?.title ?? '');
    const value = item.getChild('text_percent');
    value.color = GREEN;
    value.text = attribute ? attributeValue(attribute[1]) : '';
    this.showHelp(item, bonus.help);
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
    item.setPage('c_state', Entry.FROM_ITEM);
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

/** The table row of the present season (contest of four servers). Seasons after the last row use the last row. */
function seasonRow() {
  const season = CrossServerLogic.inst.getSeason();
  const rows = TemplateReader.getTemplateArray('Scope');
  return season > 0 ? (TemplateReader.getTemplateById('Scope', season) ?? rows.at(-1)) : undefined;
}

/** The bonus of the season's present day. The columns have an entry for each day, the last one also for all later days. */
function bonusOfDay(): { name?: string; help?: string; buffId: string } {
  const season = seasonRow();
  // "day_buff,…"
  const buffs = (season?.buffdate3 ?? '').split(',');
  // "day_name_help text,…"
  const texts = (season?.buffdate2 ?? '').split(',');
  const start = ActivityLogic.inst.getDataByPlanID(SEASON_PLAN)?.startTime ?? CharData.time;
  const day = Math.min(dayOfRun(start, CharData.time), buffs.length) - 1;
  const [, name, help] = texts[day]?.split('_') ?? [];
  return { name, help, buffId: buffs[day].split('_')[1] };
}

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
