import { confirmCityLevel, mayCallLegion } from '../../citywar/sendToWar';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { cityName } from '../../core/names';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { leftButtonAnswer } from '../../core/leftButtonAnswer';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiButton } from '../../engine/ui/UiButton';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import type { Reply } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CityData } from '../../worldmap/CityData';
import { CAPITAL, CityState, Side, WarType } from '../../worldmap/cityRules';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import type { LegionBarracksArmyData } from '../legionRecords';
import { isWarTime } from './cityActions';
import type { LegionCityDispatchData } from './territoryRecords';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const CHOSEN_TEXT = 105359;
const NOT_YOURS_TEXT = 601241;
const CANNOT_GO_TEXT = 601239;
const OTHER_SIDE_TEXT = 601240;

/** Sends troop groups from the legion's barracks to a city. */
export class LegionCityDispatch extends QF_Window<'Legion/LegionCityDispatch'> {
  private m_nCityID = 0;
  /** Uids of the players whose groups can go to the city. */
  private playersAllowed = new Set<number>();
  private sides = new Map<number, Side>();
  /** Uids of the selected groups. Indices would select other groups when the list changes its order. */
  private readonly chosen = new Set<number>();
  private armies: LegionBarracksArmyData[] = [];

  constructor() {
    super('Legion/LegionCityDispatch');
    const { view } = this;
    const list = view.getChild('list_content');
    list.setRenderer(this, this.drawArmy);
    for (const side of ['btn_atk', 'btn_def'] as const)
      view.getChild(side).onClick(this, () => {
        this.armies = [];
        this.update();
      });
    view.getChild('btn_ok').onClick(this, this.confirm);
  }

  override onDisplay({ cityID, ...record }: LegionCityDispatchData): boolean {
    super.onDisplay(record as LegionCityDispatchData);
    this.m_nCityID = cityID;
    this.playersAllowed.clear();
    this.sides.clear();
    this.chosen.clear();
    this.armies = [];
    LegionLogic.sendGetDispatchInfo(cityID);
    this.view.getChild('text_target_value').text = cityName(cityID);
    this.view.setPage('c_side', 0);
    this.allowSides();
    this.update();
    GameEventManager.on(E.CITY_UPDATE, this, this.cityChanged);
    GameEventManager.on(E.LEGION_CITY_DISPATCH_UPDATE, this, this.updateAllowed);
    GameEventManager.on(E.LEGION_BARRACKS_UPDATE, this, this.reloadAllowed);
    return true;
  }

  private openSides(): Side[] {
    const city = CityData.inst.getCityInfo(this.m_nCityID);
    if (!CityData.isNormalCity(this.m_nCityID)) return [Side.ATTACK];
    if (!city || city.m_temCity?.cityType === CAPITAL) return [];
    if (city.isMyLegion()) return [Side.DEFENCE];
    if (city.isAttackedByMyLegion()) return [Side.ATTACK];
    const isNear = city.m_nAtkRemain < CharData.time + numberSetting(Setting.NPC_ATTACK_NOTICE);
    if (city.m_nWarType === WarType.NPC && isNear) return [Side.DEFENCE];
    return [Side.ATTACK, Side.DEFENCE];
  }

  /** Enables the sides that the legion can take. The selected side stays if possible. */
  private allowSides(): void {
    const { view } = this;
    const sides = this.openSides();
    view.getChild('btn_atk').enabled = sides.includes(Side.ATTACK);
    view.getChild('btn_def').enabled = sides.includes(Side.DEFENCE);
    if (sides.length && !sides.includes(this.side)) view.setPage('c_side', sides[0] === Side.DEFENCE);
  }

  /** Updates the possible sides, since the city may have a new owner, even the player's own legion. */
  private cityChanged(id: number): void {
    if (id !== this.m_nCityID) return;
    this.allowSides();
    this.reloadAllowed();
  }

  private get side(): Side {
    return this.view.getController('c_side').selectedIndex === 0 ? Side.ATTACK : Side.DEFENCE;
  }

  private updateAllowed({ lvMap, patchMap }: Reply<'ProtoFaction_FactionGetDispatchInfoReq'>): void {
    const entries = (map: object) => Object.entries(map as Record<string, number>);
    // Until the first reply it was unknown which groups can go. An empty list makes `update` sort the groups anew.
    if (!this.sides.size) this.armies = [];
    this.playersAllowed = new Set(entries(lvMap).flatMap(([uid, state]) => (state === 1 ? [num(BigInt(uid))] : [])));
    this.sides = new Map(entries(patchMap).map(([uid, side]) => [num(BigInt(uid)), side]));
    this.update();
  }

  private reloadAllowed(): void {
    LegionLogic.sendGetDispatchInfo(this.m_nCityID);
    this.update();
  }

  /** Text id of the reason why the group cannot go; 0 when it can. */
  private reason(army: LegionBarracksArmyData): TextId {
    const { m_nPlayerUID: uid } = army;
    if (!LegionData.inst.m_aryLegionBarracksArmy.some(({ m_nArmyUID }) => m_nArmyUID === army.m_nArmyUID))
      return CANNOT_GO_TEXT;
    if (uid !== CharData.playerUid && !LegionData.inst.factionJudge('team')) return NOT_YOURS_TEXT;
    if (!this.playersAllowed.has(uid)) return CANNOT_GO_TEXT;
    return (this.sides.get(uid) || this.side) === this.side ? 0 : OTHER_SIDE_TEXT;
  }

  private update(): void {
    const { view } = this;
    const sortKey = (army: LegionBarracksArmyData) => (this.reason(army) ? 1 : 0);
    const now = [...LegionData.inst.m_aryLegionBarracksArmy].sort(
      (a, b) => sortKey(a) - sortKey(b) || b.m_nMaxPower - a.m_nMaxPower,
    );
    this.armies = keepRows(this.armies, now, ({ m_nArmyUID }) => m_nArmyUID);
    const sendableArmies = new Set(this.armies.filter((army) => !sortKey(army)).map(({ m_nArmyUID }) => m_nArmyUID));
    for (const uid of this.chosen) if (!sendableArmies.has(uid)) this.chosen.delete(uid);
    view.setPage('c1', this.armies.length ? 1 : 0);
    view.getChild('list_content').numItems = this.armies.length;
    this.updateCount();
  }

  private updateCount(): void {
    const { size } = this.chosen;
    this.view.getChild('text_num_value').text = TemplateReader.getLanguageById2(CHOSEN_TEXT, size);
    this.view.getChild('btn_ok').enabled = size > 0 && this.openSides().length > 0;
  }

  private drawArmy(index: number, item: UiButton<'Legion/LegionCityDispatch.list_content_item'>): void {
    const army = this.armies[index];
    const { m_nArmyUID: uid } = army;
    const reason = this.reason(army);
    item.name = `army_${uid}`;
    PlayerHeadFrameLogic.showHeadOf(item.getChild('com_hero'), army.m_strPlayerHead);
    item.getChild('text_name').text = army.m_nPlayerName;
    item.getChild('text_power').text = ComFunConfig.frameValue2(army.m_nMaxPower);
    item.getChild('text_reason').text = reason ? TemplateReader.getLanguageById(reason) : '';
    item.setPage('c_state', reason ? 0 : 1);
    item.touchable = !reason;
    item.selected = this.chosen.has(uid);
    item.offAll(this);
    item.onClick(this, () => {
      if (!this.chosen.delete(uid)) this.chosen.add(uid);
      this.updateCount();
    });
  }

  private confirm(): void {
    const isNormal = CityData.isNormalCity(this.m_nCityID);
    if (!this.chosen.size || (isNormal && this.side === Side.ATTACK && !isWarTime())) return;
    const { m_nCityID: cityID, side } = this;
    const aryArmy = this.armies.map(({ m_nArmyUID }) => m_nArmyUID).filter((uid) => this.chosen.has(uid));
    confirmCityLevel(cityID, side, () => this.askForRally(cityID, side, aryArmy));
  }

  /**
   * Asks whether to call the legion too. City, side and groups are passed, since the window may show another city when
   * the player answers.
   */
  private askForRally(cityID: number, side: Side, aryArmy: number[]): void {
    const { inst } = LegionData;
    const send = (rallies: boolean) => LegionLogic.sendAdjustArmy({ cityID, aryArmy, rallies }, side as 1 | 2);
    const city = CityData.inst.getCityInfo(cityID);
    const canRally = side === Side.ATTACK && (city?.m_nState ?? 0) < CityState.ENDING && mayCallLegion(cityID);
    if (!canRally) {
      send(false);
      return;
    }
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById2(Text.ASK_RALLY, inst.getSurplusJihuoValue(), inst.getMaxJihuoValue()),
      IsMaskClick: false,
      okHandler: Callback.of(null, send, [true]),
      ...leftButtonAnswer(Text.NO, Callback.of(null, send, [false])),
    });
  }
}
