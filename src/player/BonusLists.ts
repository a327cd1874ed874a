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

const SEASON_PLAN = 83;
const SEPARATOR_TEXT = 105079;
const FACTION = 3;
const FACTION_BUFF = 2001;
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

  getlstAtLength(): number {
    this.entries = splitList(TemplateReader.getGameConfig(Setting.BONUSES)).filter(
      (entry) =>
        Number(entry.split('_')[0]) !== FACTION || FunctionManage.inst.IsOpen(FunctionManageIdx.DYNASTY_HEGMONY),
    );
    const add = (...fields: unknown[]) => this.entries.push([this.entries.length + 1, 'cross', ...fields].join('_'));
    const season = seasonRow();
    if (season && ActivityLogic.inst.getDataByPlanID(SEASON_PLAN)) add(season.id, season.helpdesc, SEASON_PLAN);
    if (season && CrossServerLogic.inst.isCrossService()) {
      for (const buff of splitList(season.buff)) add(season.title, season.helpdesc, 'scope', buff);
    }
    return this.entries.length;
  }

  private renderAt(index: number, item: Item): void {
    const fields = this.entries[index].split('_');
    const [number, name, text, help] = fields;
    item.setPage('c_state', 0);
    item.getChild('text_name').text = name;
    item.getChild('text_show').text = text;
    const value = item.getChild('text_percent');
    value.text = '';
    if (name === 'cross') {
      this.showSeason(item, fields);
      return;
    }
    const kind = Number(number);
    let values: unknown[] = [];
    if (kind === FACTION) {
      value.text = factionBonus();
    } else if (kind === ExpBonus.WORLD_LEVEL || kind === ExpBonus.SERVER_LEVEL) {
      value.color = GREEN;
      value.text = `+${CharData.getAddPer(kind) / 100}%`;
      const least = CharData.getWorldExpEffectMinLv(CharData.lv)?.minLv;
      values = least === undefined ? [] : [least];
    }
    this.showHelp(item, help, values);
  }

  private showSeason(item: Item, fields: string[]): void {
    let [, , title, help, kind, buffId] = fields;
    if (kind === String(SEASON_PLAN)) {
      const season = seasonRow();
      const days = (season?.buffdate3 ?? '').split(',');
      const start = ActivityLogic.inst.getDataByPlanID(SEASON_PLAN)?.startTime ?? CharData.time;
      const day = Math.min(dayOfRun(start, CharData.time), days.length) - 1;
      buffId = days[day].split('_')[1];
      [, title, help] = (season?.buffdate2 ?? '').split(',')[day]?.split('_') ?? [];
    } else {
      title = TemplateReader.getLanguageById(title);
    }
    const buff = TemplateReader.getTemplateById('HBuff', buffId);
    item.setPage('c_state', 1);
    item.getChild('text_name').text = title ?? '';
    const [first] = Object.entries(parseAttributes(buff?.props || buff?.prop || ''));
    item.getChild('text_show').text = buff?.props && first ? propName(first[0], first[1].type) : (buff?.title ?? '');
    const value = item.getChild('text_percent');
    value.color = GREEN;
    value.text = first ? attributeValue(first[1]) : '';
    this.showHelp(item, help);
  }

  private showHelp(item: Item, text: string | undefined, values: unknown[] = []): void {
    const button = item.getChild('btn_tips');
    button.offAll(this);
    button.visible = !!text;
    if (text) {
      button.onClick(this, () =>
        openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
          str: TemplateReader.getLanguageById2(text, ...values),
          button,
        }),
      );
    }
  }

  // Bonuses from used items

  showBuffs(): void {
    timer.clear(this, this.countDown);
    this.buffs = Object.entries(HBuffLogic.m_pData);
    this.view.getChild('lst_AT1').numItems = this.buffs.length;
    this.view.getChild('text_noItems').visible = !this.buffs.length;
    if (this.buffs.some(([, end]) => end > 0)) timer.loop(1000, this, this.countDown);
  }

  private BuffRender(index: number, item: Item): void {
    const [id] = this.buffs[index];
    const buff = TemplateReader.getTemplateById('HBuff', id);
    const source = (buff?.item ? TemplateReader.getTemplateById('Item', buff.item) : undefined) ?? buff;
    item.setPage('c_state', 2);
    item.getChild('text_name').text = source?.name ?? '';
    item.getChild('text_des').text = source?.desc ?? '';
    this.showTime(index, item);
  }

  private showTime(index: number, item: Item): void {
    const [, end] = this.buffs[index];
    item.getChild('text_time').text =
      end < 0 ? FOREVER : ComFunConfig.frameTime(Math.max(end / 1000 - CharData.time, 0));
  }

  private countDown(): void {
    const over = this.buffs.filter(([, end]) => end > 0 && end / 1000 <= CharData.time);
    for (const [id] of over) delete HBuffLogic.m_pData[id];
    if (over.length) this.showBuffs();
    else this.view.getChild('lst_AT1').children.forEach((item, index) => this.showTime(index, item as Item));
  }
}

/** The table row of the present season (contest of four servers). Seasons after the last row use the last row. */
function seasonRow() {
  const season = CrossServerLogic.inst.getSeason();
  const rows = TemplateReader.getTemplateArray('Scope');
  return season > 0 ? (TemplateReader.getTemplateById('Scope', season) ?? rows.at(-1)) : undefined;
}

function factionBonus(): string {
  const separator = TemplateReader.getLanguageById(SEPARATOR_TEXT);
  return splitList(TemplateReader.getTemplateById('HBuff', FACTION_BUFF)?.prop)
    .map((entry) => {
      const [key, value] = entry.split('_');
      return `[color=#CDEBF2]${TemplateReader.getPropertyToName(key)}${separator}[/color]${(CharData.selffactionadd * Number(value)) / 100}%`;
    })
    .join(' ');
}
