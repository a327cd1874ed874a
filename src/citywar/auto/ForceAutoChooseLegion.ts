import { ManageBasis } from '../../core/ManageBasis';
import { prompt } from '../../core/prompt';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { LegionBaseInfo } from '../../legion/LegionBaseInfo';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { FlagOf, showServerFlag } from '../../pvp/serverFlag';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CityData } from '../../worldmap/CityData';
import { NPC_LEGION } from '../../worldmap/cityRules';
import type { ForceAutoChooseLegionData } from './autoRecords';

const MOST_LEGIONS = 3;
const LEGIONS_SHOWN = 20;
const TOO_MANY_TEXT = 109058;

/** A legion with the number of cities that it holds. */
export interface AutoLegionOccupiedInfo {
  legionInfo: LegionBaseInfo;
  num: number;
}

/** Window that chooses up to three of the other legions that hold cities. */
export class ForceAutoChooseLegion extends QF_Window<'Force/com_chooseLegion2'> {
  private readonly AtuoChooseLegionMap = new Map<number, LegionBaseInfo>();
  private AllLegionArr: AutoLegionOccupiedInfo[] = [];
  private record: ForceAutoChooseLegionData | null = null;

  constructor() {
    super('Force/com_chooseLegion2');
    const { view } = this;
    view.getChild('lst_legion').setRenderer(this, this.onItemRenderer);
    view.getChild('btn_choose').onClick(this, this.UpData);
    view.getChild('btn_start').onClick(this, this.determine);
  }

  private get inSeason(): boolean {
    return ManageBasis.CrossServerLogic.isCrossService();
  }

  override onDisplay(record: ForceAutoChooseLegionData | null): boolean {
    super.onDisplay(record);
    this.record = record;
    this.AtuoChooseLegionMap.clear();
    for (const legion of record?.legionArr ?? []) this.AtuoChooseLegionMap.set(legion.nUID, legion);
    this.view.getChild('btn_choose').selected = false;
    this.view.setPage('c_scope', this.inSeason);
    this.UpData();
    return true;
  }

  static LegionSort(this: void, a: AutoLegionOccupiedInfo, b: AutoLegionOccupiedInfo): number {
    return b.num - a.num;
  }

  UpData(): void {
    const found = new Map<number, AutoLegionOccupiedInfo>();
    for (const [, city] of [...CityData.inst.getAllCity()].sort(([a], [b]) => a - b)) {
      if (city.isEmptyCity() || city.m_nLegionID === LegionData.inst.legionID) continue;
      const legionInfo = LegionData.getLegionSimpleInfo(city.m_nLegionID);
      if (!legionInfo) continue;
      const row = found.get(city.m_nLegionID) ?? { legionInfo, num: 0 };
      row.num++;
      found.set(city.m_nLegionID, row);
    }
    const ownServer = ManageBasis.CrossServerLogic.getOwnServiceID();
    const onlyOthers = this.view.getChild('btn_choose').selected;
    this.AllLegionArr = [...found.values()]
      .filter(({ legionInfo }) => !onlyOthers || legionInfo.serverId !== ownServer)
      .sort(ForceAutoChooseLegion.LegionSort)
      .slice(0, LEGIONS_SHOWN);
    this.view.getChild('lst_legion').numItems = this.AllLegionArr.length;
  }

  private onItemRenderer(index: number, row: UiOf<'Force/com_chooseLegion2.lst_legion_item'>): void {
    const { legionInfo: legion, num } = this.AllLegionArr[index];
    const isChosen = this.AtuoChooseLegionMap.has(legion.nUID);
    const tick = row.getChild('btn_remind');
    tick.selected = isChosen;
    tick.offAll(this).onClick(this, this.selectLegion, [legion]);
    row.setPage('c_cant', !isChosen && this.AtuoChooseLegionMap.size >= MOST_LEGIONS);
    row.getChild('text_level').text = String(num);
    row.getChild('text_name').text = legion.strName;
    const { CrossServerLogic } = ManageBasis;
    const isForeign = this.inSeason && legion.serverId !== CrossServerLogic.getOwnServiceID();
    row.setPage('c_scope', isForeign);
    const flag = row.getChild('btn_flag');
    flag.setPage('type', 0);
    if (this.inSeason && legion.nUID !== NPC_LEGION)
      showServerFlag(flag, CrossServerLogic.getServiceFlatInfo(legion.serverId), FlagOf.SERVER);
    else LegionLogic.updateLeginFlag(flag, legion.strFlagInfo, false, legion.nUID);
  }

  private selectLegion(legion: LegionBaseInfo): void {
    if (this.AtuoChooseLegionMap.delete(legion.nUID)) this.UpData();
    else {
      if (this.AtuoChooseLegionMap.size >= MOST_LEGIONS) prompt(TOO_MANY_TEXT);
      else this.AtuoChooseLegionMap.set(legion.nUID, legion);
      this.UpData();
    }
  }

  private determine(): void {
    const chosen = new Map(this.AtuoChooseLegionMap);
    const handler = this.record?.determineHandler;
    this.closeInterface();
    handler?.runWith(chosen);
  }

  override onHide(): void {
    super.onHide();
    this.AtuoChooseLegionMap.clear();
    this.record = null;
  }
}
