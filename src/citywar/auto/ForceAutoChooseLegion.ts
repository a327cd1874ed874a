import { ManageBasis } from '../../core/ManageBasis';
import { prompt } from '../../core/prompt';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { LegionBaseInfo } from '../../legion/LegionBaseInfo';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { IN_WINDOW } from '../../legion/legionNames';
import { FlagOf, showServerFlag } from '../../pvp/season/serverFlag';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CityData } from '../../worldmap/CityData';
import { NPC_LEGION } from '../../worldmap/cityRules';
import type { ForceAutoChooseLegionData } from './autoRecords';

const MOST_LEGIONS = 3;
const LEGIONS_SHOWN = 20;
const TOO_MANY_TEXT = 109058;
/** Page of the controller `type` in a flag that belongs to a legion. Flags of servers have other pages (`FlagOf`). */
const LEGION_FLAG = 0;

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

  /** Opens the window with the legions that the player has chosen before. */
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

  /** Lists the legions that hold the most cities. During a season, the player can leave out those of his own server. */
  UpData(): void {
    const ownServer = ManageBasis.CrossServerLogic.getOwnServiceID();
    const onlyOtherServers = this.view.getChild('btn_choose').selected;
    this.AllLegionArr = otherLegionsWithCities()
      .filter(({ legionInfo }) => !onlyOtherServers || legionInfo.serverId !== ownServer)
      .sort(ForceAutoChooseLegion.LegionSort)
      .slice(0, LEGIONS_SHOWN);
    this.view.getChild('lst_legion').numItems = this.AllLegionArr.length;
  }

  /** Draws a legion with its flag, the number of its cities, and a check box. */
  private onItemRenderer(index: number, row: UiOf<'Force/com_chooseLegion2.lst_legion_item'>): void {
    const { legionInfo: legion, num: cityCount } = this.AllLegionArr[index];
    const isChosen = this.AtuoChooseLegionMap.has(legion.nUID);
    const checkBox = row.getChild('btn_remind');
    checkBox.selected = isChosen;
    checkBox.offAll(this).onClick(this, this.selectLegion, [legion]);
    row.setPage('c_cant', !isChosen && this.AtuoChooseLegionMap.size >= MOST_LEGIONS);
    row.getChild('text_level').text = String(cityCount);
    row.getChild('text_name').text = legion.strName;
    const isForeign = this.inSeason && legion.serverId !== ManageBasis.CrossServerLogic.getOwnServiceID();
    row.setPage('c_scope', isForeign);
    this.drawFlag(row, legion);
  }

  /** Shows a legion's flag or, during a season (a contest between several servers), the flag of its server. */
  private drawFlag(row: UiOf<'Force/com_chooseLegion2.lst_legion_item'>, legion: LegionBaseInfo): void {
    const { CrossServerLogic } = ManageBasis;
    const flag = row.getChild('btn_flag');
    flag.setPage('type', LEGION_FLAG);
    if (this.inSeason && legion.nUID !== NPC_LEGION)
      showServerFlag(flag, CrossServerLogic.getServiceFlatInfo(legion.serverId), FlagOf.SERVER);
    else LegionLogic.updateLeginFlag(flag, legion.strFlagInfo, IN_WINDOW, legion.nUID);
  }

  /** Chooses a legion, or removes it from the choice. */
  private selectLegion(legion: LegionBaseInfo): void {
    const wasChosen = this.AtuoChooseLegionMap.delete(legion.nUID);
    const isFull = this.AtuoChooseLegionMap.size >= MOST_LEGIONS;
    if (!wasChosen && isFull) prompt(TOO_MANY_TEXT);
    else if (!wasChosen) this.AtuoChooseLegionMap.set(legion.nUID, legion);
    this.UpData();
  }

  /** Confirms the choice. */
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

/** All legions with cities except the player's own, with the number of their cities. */
function otherLegionsWithCities(): AutoLegionOccupiedInfo[] {
  const legions = new Map<number, AutoLegionOccupiedInfo>();
  // Sorted by id, so that legions with the same number of cities always keep their order.
  const cities = [...CityData.inst.getAllCity()].sort(([a], [b]) => a - b).map(([, city]) => city);
  for (const city of cities) {
    if (city.isEmptyCity() || city.m_nLegionID === LegionData.inst.legionID) continue;
    const legionInfo = LegionData.getLegionSimpleInfo(city.m_nLegionID);
    if (!legionInfo) continue;
    const entry = legions.get(city.m_nLegionID) ?? { legionInfo, num: 0 };
    entry.num++;
    legions.set(city.m_nLegionID, entry);
  }
  return [...legions.values()];
}
