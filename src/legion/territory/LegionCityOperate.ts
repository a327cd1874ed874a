import { CityWarLogic } from '../../citywar/CityWarLogic';
import { showStrengths } from '../../citywar/war/strengths';
import { type CityWarInfoData, ArmyListKind } from '../../citywar/war/warRecords';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { stage } from '../../engine/Stage';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { type CityCellData, CrusadePlan } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CAPITAL, CityState, DECLARED_FROM } from '../../worldmap/cityRules';
import { goToCity } from '../../worldmap/goToCity';
import { showCrusadeRewards } from '../crusade/crusadeRewards';
import { LegionData } from '../LegionData';
import { formatLegionName } from '../legionNames';
import * as act from './cityActions';
import type { LegionCityOperateData } from './territoryRecords';

const FREE_TEXT = 601277;
const HELD_BY_TEXT = 601276;
const OWN_TEXT = 601288;
const WITHIN_REACH_TEXT = 601289;
const OUT_OF_REACH_TEXT = 601290;
const RALLIED_TEXT = 601931;
const GIVE_UP_TEXT = 105254;
const NEXT_DECLARATION_TEXT = 601013;
const OWN_CITY_TEXT = 601010;
const OF_THIS_KIND_TEXT = 601012;
const NO_ROAD_TEXT = 601009;
const ATTACK_IN_TEXT = 601296;
const PROTECTED_FOR_TEXT = 601291;
const CRUSADE_IN_TEXT = 601797;
const LEVEL_TEXT = 105009;
const MAY_NOT_LEAD_TEXT = 601821;
const EDGE_PIXELS = 25;
const TOP_PIXELS = 90;
const BOTTOM_PIXELS = 120;

const UPDATE_EVENTS = [
  E.CITY_UPDATE,
  E.CITY_UPDATE_ALL,
  E.LEGION_UPDATE,
  E.LEGION_BARRACKS_UPDATE,
  E.LEGION_TF_UPDATE,
] as const;

/** What the legion can do with the city. The UI controller "cOperate" shows the buttons for it. */
enum Operation {
  DECLARE,
  ATTACK,
  OWN,
  ONLY_TROOPS,
}

function operationOf(city: CityCellData): Operation {
  const { inst } = LegionData;
  if (city.isMyLegion())
    return inst.factionJudge('drop') || inst.factionJudge('SetPower') ? Operation.OWN : Operation.ONLY_TROOPS;
  const grade = city.m_temCity?.cityType ?? 0;
  const needsWar = grade >= DECLARED_FROM && grade < CAPITAL;
  if (needsWar && !city.isAttackedByMyLegion() && !city.isAttackedByLand()) return Operation.DECLARE;
  return inst.factionJudge('declare') ? Operation.ATTACK : Operation.ONLY_TROOPS;
}

/** A city of the territory map, with the actions that the legion can take there. */
export class LegionCityOperate extends QF_Window<'Legion/LegionCitywindow'> {
  private record!: LegionCityOperateData;
  /** Strength of both sides in the current battle; null in peace and until the server has sent it. */
  private m_msgCityWarArmy: CityWarInfoData['data'] | null = null;
  private isFoughtFor = false;

  constructor() {
    super('Legion/LegionCitywindow', { maskAlpha: 0 });
    const { view } = this;
    const window = view.getChild('com_window');
    const crusade = view.getChild('n59');
    const close = () => this.closeInterface();
    const actions = [
      ['btn_declare_war', act.declareWar],
      ['btn_converge', act.rally],
      ['btn_dispatch', act.sendArmies],
      ['btn_give_up', act.giveUp],
      ['btn_set', act.makeMainCity],
      ['btn_city_lv', act.lowerLevel],
    ] as const;
    for (const [name, action] of actions) window.getChild(name).onClick(this, () => action(this.city, close));
    window.getChild('btn_close').onClick(this, close);
    crusade.getChild('btn_dispatch').onClick(this, () => act.sendArmies(this.city, close));
    crusade.getChild('btn_declare_war').onClick(this, this.planCrusade);
    const goToThisCity = () => goToCity(this.record.cityID);
    window.getChild('btn_go').onClick(this, goToThisCity);
    crusade.getChild('btn_go').onClick(this, goToThisCity);
    const see = () => {
      if (this.m_msgCityWarArmy)
        openPanel(P.CITY_WAR_INFO, { data: this.m_msgCityWarArmy, cType: ArmyListKind.WITH_STRENGTHS });
    };
    window.getChild('btn_see').onClick(this, see);
    crusade.getChild('btn_see').onClick(this, see);
  }

  private get city(): CityCellData {
    return CityData.inst.getCityInfo(this.record.cityID)!;
  }

  override onDisplay(record: LegionCityOperateData): boolean {
    this.record = record;
    if (!this.city) return false;
    super.onDisplay(record);
    this.m_msgCityWarArmy = null;
    this.isFoughtFor = false;
    this.update();
    for (const event of UPDATE_EVENTS) GameEventManager.on(event, this, this.update);
    GameEventManager.on(E.CITY_WAR_ARMY_INFO, this, this.showArmies);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Places the window beside the city, on the side with more room. */
  override resize(): void {
    super.resize();
    const node = this.record?.comCity;
    if (!node || node.isDisposed) return;
    const { view } = this;
    const scale = view.scaleX;
    const leftEdge = node.localToStage(0, 0);
    const rightEdge = node.localToStage(node.width, 0);
    const isLeft = leftEdge.x < stage.width / 2;
    const width = view.width * scale;
    const height = view.height * scale;
    const x = isLeft ? rightEdge.x + EDGE_PIXELS : leftEdge.x - EDGE_PIXELS - width;
    const y = Math.max(
      TOP_PIXELS * scale,
      Math.min(leftEdge.y - height / 3, stage.height - BOTTOM_PIXELS * scale - height),
    );
    view.setPage('cDir', isLeft);
    // The window's position is that of its centre, so half of its size is added.
    view.setXY(Math.max(0, Math.min(x, stage.width - width)) + width / 2, y + height / 2);
  }

  private update(): void {
    this.requestArmies();
    const isNormal = CityData.isNormalCity(this.record.cityID);
    this.view.setPage('c_type', isNormal ? 0 : 1);
    if (isNormal) this.fillCity();
    else this.fillCrusade();
    this.updateTime();
  }

  /** Requests the strengths once for each battle, which may also begin while the window is open. */
  private requestArmies(): void {
    const isFoughtFor = this.city.m_nState >= CityState.FOUGHT_FOR;
    if (isFoughtFor && !this.isFoughtFor) CityWarLogic.getCityArmyListReq(this.record.cityID, this);
    this.isFoughtFor = isFoughtFor;
  }

  private showArmies(armies: CityWarInfoData['data'], cityId: number): void {
    if (cityId !== this.record.cityID) return;
    // While an NPC army is still on its way, only the groups of players count as attackers.
    const ofLand = { totalAtkNpcNum: armies.atkGroupsInfo?.length, atkNpcNum: 0 };
    this.m_msgCityWarArmy = this.city.m_nAtkRemain ? { ...armies, ...ofLand } : armies;
    const city = this.view.getChild('com_window');
    const crusade = this.view.getChild('n59');
    for (const [ground, ...bars] of [
      [city.getChild('img_bar_bg'), city.getChild('bar_atk'), city.getChild('bar_protect')],
      [crusade.getChild('img_bar_bg'), crusade.getChild('bar_atk'), crusade.getChild('bar_protect')],
    ] as const)
      showStrengths(ground, bars, this.m_msgCityWarArmy);
  }

  private fillCity(): void {
    const { city } = this;
    const { inst } = LegionData;
    const { cityID } = this.record;
    const window = this.view.getChild('com_window');
    const text = (id: TextId, ...values: unknown[]) => TemplateReader.getLanguageById2(id, ...values);
    const owner = LegionData.getLegionSimpleInfo(city.m_nLegionID);
    const dominate = city.m_temCity?.dominate;
    const operation = operationOf(city);
    const armies = inst.m_aryLegionBarracksArmy.length;
    window.getChild('text_number').text = String(cityID);
    window.getChild('text_name').text = city.m_temCity?.name ?? '';
    window.getChild('text_level').text = city.isEmptyCity()
      ? text(FREE_TEXT)
      : text(HELD_BY_TEXT, ComFunConfig.getFormatName(owner?.strIconName, owner?.strName ?? '–'));
    const isOpen = CityData.inst.isDominate(cityID) && CityData.inst.isCityRoute(cityID);
    window.getChild('text_state').text = city.isMyLegion()
      ? text(OWN_TEXT)
      : text(isOpen ? WITHIN_REACH_TEXT : OUT_OF_REACH_TEXT, dominate);
    const declare = window.getChild('btn_declare_war');
    declare.title = `${text(Text.DECLARE_WAR)} (${inst.m_nDeclareWarNumber})`;
    declare.enabled = inst.m_nDeclareWarNumber > 0 && city.m_nState !== CityState.PROTECTED;
    window.getChild('btn_converge').title = text(city.isFire() ? RALLIED_TEXT : Text.RALLY);
    window.getChild('btn_converge').enabled = !city.isFire();
    window.getChild('btn_dispatch').title = text(Text.SEND_TROOPS, armies);
    window.getChild('btn_dispatch').enabled = armies > 0 && city.m_temCity?.cityType !== CAPITAL;
    window.getChild('btn_give_up').title = text(GIVE_UP_TEXT);
    window.getChild('btn_give_up').enabled = inst.factionJudge('drop');
    window.setPage('cOperate', operation);
    window.setPage('main', LegionData.isMainCityID(cityID));
    const { m_nState } = city;
    window.setPage('c_state', m_nState >= CityState.FOUGHT_FOR ? 1 : m_nState === CityState.PEACE ? 0 : 2);
    const demotionItems = BagData.inst.getItemNum(GameDataConfig.RESOURCE_ID_CITY_DEMOTION_CARD);
    window.getChild('lbl_cost').title = String(demotionItems);
    window.getChild('lbl_cost').getChild('title').color = demotionItems
      ? GameDataConfig.RGB_C_WHITE
      : GameDataConfig.RGB_C_JINGSHIHONGColor;
  }

  /** Texts for what prevents an action, one for each line. */
  private reasons(operation: Operation): string[] {
    const { city } = this;
    const { inst } = LegionData;
    const { time } = CharData;
    const grade = city.m_temCity?.cityType ?? 0;
    const timeUntil = (until: number) => ComFunConfig.frameTime(until - time);
    const text = (id: TextId, ...values: unknown[]) => TemplateReader.getLanguageById2(id, ...values);
    const lines: string[] = [];
    if (operation === Operation.DECLARE && inst.m_nDeclareWarNextTime > time)
      lines.push(text(NEXT_DECLARATION_TEXT, timeUntil(inst.m_nDeclareWarNextTime)));
    if (city.m_nState === CityState.DECLARED && city.isAttackedByMyLegion() && city.m_nStateParam > time)
      lines.push(text(Text.BATTLE_IN, timeUntil(city.m_nStateParam)));
    if (operation !== Operation.ONLY_TROOPS && city.isMyLegion()) lines.push(text(OWN_CITY_TEXT));
    const heldCities = CityData.getHaveCityValue(grade);
    const mostCities = CityData.getMaxCity(grade, inst.legionLevel);
    if (grade === CAPITAL) lines.push(text(Text.NEVER_TAKEN));
    else if (heldCities >= mostCities && !city.isMyLegion())
      lines.push(text(OF_THIS_KIND_TEXT, heldCities, mostCities));
    if (!CityData.inst.isCityRoute(this.record.cityID)) lines.push(text(NO_ROAD_TEXT));
    return lines;
  }

  private fillCrusade(): void {
    const { city } = this;
    const { cityID } = this.record;
    const row = city.m_temCity;
    const window = this.view.getChild('n59');
    window.setPage('c_task', LegionData.checkLegionUpByCityId(cityID));
    window.getChild('text_name').text = row?.name ?? '';
    window.getChild('text_level').text =
      `${TemplateReader.getLanguageById(LEVEL_TEXT)}: ${Math.floor((row?.cityType ?? 0) / 10)}`;
    showCrusadeRewards(window.getChild('list_reward2'), window.getChild('list_reward'), cityID);
    window.getChild('text_no1').text = TemplateReader.getLanguageById2(Text.NEEDS_LEGION_LEVEL, row?.factionlv);
  }

  private updateTime(): void {
    const { city } = this;
    if (CityData.isNormalCity(city.m_nCityID)) this.updateCityTime();
    else this.updateCrusadeTime();
  }

  private updateCityTime(): void {
    const { city } = this;
    const timeLeft = ComFunConfig.frameTime(Math.max(0, city.m_nStateParam - CharData.time));
    const window = this.view.getChild('com_window');
    if (city.m_nState === CityState.PROTECTED)
      window.getChild('text_citystate').text = TemplateReader.getLanguageById2(PROTECTED_FOR_TEXT, timeLeft);
    else if (city.m_nState === CityState.DECLARED) {
      const attacker = formatLegionName(Number(city.m_strAtkName), 2);
      window.getChild('text_citystate').text = TemplateReader.getLanguageById2(ATTACK_IN_TEXT, timeLeft, attacker);
    }
    window.getChild('text_des').text = this.reasons(operationOf(city)).join('\n');
  }

  /** Called every second, since no event marks the start or end of a crusade (planned attack on a city). */
  private updateCrusadeTime(): void {
    const window = this.view.getChild('n59');
    const next = LegionData.getNextTF(this.record.cityID, true);
    window.setPage('c_state', crusadeState(this.city));
    if (next)
      window.getChild('text_choose').text = TemplateReader.getLanguageById2(
        CRUSADE_IN_TEXT,
        ComFunConfig.frameTime(Math.ceil(Math.max(0, next.startTime - CharData.time))),
      );
  }

  private planCrusade(): void {
    if (!LegionData.inst.factionJudge('Crusade')) {
      prompt(MAY_NOT_LEAD_TEXT);
      return;
    }
    const { cityID } = this.record;
    this.closeInterface();
    openPanel(P.LEGION_TF);
    openPanel(P.LEGION_TF_CREATE);
    openPanel(P.LEGION_TF_SELECT_CITY, { tab: cityID });
  }
}

/** State of a crusade city for the player's legion, as the number of a layout in the UI controller "c_state". */
function crusadeState(city: CityCellData): number {
  const now = CharData.time;
  const id = city.m_nCityID;
  const holder = city.getTFLegionID(0, TimeUtil.getTimeHours(now));
  if (!holder) {
    if (LegionData.getNextTF(id, true)) return 1;
    if (LegionData.getTFSurplusCreateValue() <= 0) return 8;
    const plan = city.getTFState();
    if (plan === CrusadePlan.ALL_TAKEN || plan === CrusadePlan.NO_ROOM) return 7;
    return plan === CrusadePlan.LEGION_LEVEL ? 6 : 0;
  }
  if (holder !== LegionData.inst.m_nID) return 4;
  const running = LegionData.getNextTF(id);
  if (running?.battleEndTime) return 5;
  return running && now < running.startTime + numberSetting(Setting.CRUSADE_BATTLE_SECONDS) ? 2 : 3;
}
