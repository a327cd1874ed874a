import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { ownedCount } from '../items/BagData';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { showCrusadeRewards } from '../legion/crusade/crusadeRewards';
import * as act from '../legion/territory/cityActions';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { type CityCellData, CrusadePlan } from './CityCellData';
import { CityData } from './CityData';
import { CAPITAL, CityState, DECLARED_FROM, recoveryTime } from './cityRules';
import type { WMapCiewCityData } from './WMapCiewCityData';
import { MessageBoxKind } from '../core/MessageBoxKind';

const CHANGES = [
  E.CITY_UPDATE_ALL,
  E.CITY_UPDATE,
  E.LEGION_UPDATE,
  E.LEGION_BARRACKS_UPDATE,
  E.LEGION_TF_FRIST_CITY,
] as const;
const STATE_TEXTS: readonly TextId[] = [106046, 501039, 105193, 501044, 501044];
const DECLARED_TEXT = 501046;
const NO_LEGION_TEXT = 601817;
const CRUSADES_LEFT_TEXT = 601829;
const DOMINION_TEXT = 501138;
const DOMINION_ALONE_TEXT = 501141;
const RECOVERY_TEXT = 502005;
const MINUTE = 60_000;
const MAY_NOT_PLAN_TEXT = 601842;
const NO_ARMIES_TEXT = 601192;

/** Asks the player to confirm. The question closes when the value of `about` changes. */
const confirmThen = (content: string, go: () => void, about?: () => unknown) =>
  openPanel(P.COMMON_MESSAGEBOX, { state: MessageBoxKind.QUESTION, content, about, okHandler: Callback.of(null, go) });

/** Window with the state of a city, and with what the player's legion can do there. */
export class WMapCiewCity extends QF_Window<'WolrdMap/WMapCiewCity'> {
  private CityID = 0;

  constructor() {
    super('WolrdMap/WMapCiewCity');
    const { view } = this;
    const close = () => this.closeInterface();
    view.getChild('btn_DeclareWar').onClick(this, this.DeclareWar);
    view.getChild('btn_Fire').onClick(this, () => act.rally(this.city, close));
    view.getChild('btn_Redeploy').onClick(this, this.Redeploy);
    view.getChild('btn_giveup').onClick(this, this.Giveup);
    view.getChild('btn_city_lv').onClick(this, () => act.lowerLevel(this.city));
    view.getChild('btn_crusade').onClick(this, this.JumpCrusade);
  }

  private get city(): CityCellData {
    return CityData.inst.getCityInfo(this.CityID)!;
  }

  override onDisplay(record: WMapCiewCityData): boolean {
    this.CityID = record.cityId;
    if (!this.city) return false;
    super.onDisplay(record);
    this.setCityData();
    for (const event of CHANGES) GameEventManager.on(event, this, this.setCityData);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, LegionLogic.reloadDeclarations);
    return true;
  }

  protected override belongingsChanged(): void {
    this.setCityData();
  }

  private setCityData(): void {
    const { view, city } = this;
    const row = city.m_temCity;
    const { inst } = LegionData;
    const text = (id: TextId, ...values: unknown[]) => TemplateReader.getLanguageById2(id, ...values);
    this.setTitle({ strTitle: row?.name });
    view.getChild('cityIcon').url = ResConfig.getCityIconByID(this.CityID, city.isMyLegion() ? 'own' : 'enemy');
    view.getChild('cityType').text = `${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${row?.cityType}`;
    view.getChild('lbl_cost').title = ComFunConfig.frameValue2(
      ownedCount(GameDataConfig.RESOURCE_ID_CITY_DEMOTION_CARD),
    );
    if (!CityData.isNormalCity(this.CityID)) {
      const isReady = inst.legionLevel >= (row?.factionlv ?? 0);
      view.setPage('c_type', !LegionData.isHaveLegion() ? 3 : isReady ? 1 : 2);
      view.setPage('c_state', LegionData.getTFSurplusCreateValue() > 0 ? 0 : 1);
      view.getChild('text_factionlv').text = LegionData.isHaveLegion()
        ? text(Text.NEEDS_LEGION_LEVEL, row?.factionlv)
        : text(NO_LEGION_TEXT);
      view.getChild('text_crusadetime').text = text(CRUSADES_LEFT_TEXT, LegionData.getTFSurplusCreateValue());
      showCrusadeRewards(view.getChild('lst_rewards_first'), view.getChild('lst_crusaderewards'), this.CityID);
      return;
    }
    view.setPage('c_type', city.isMyLegion() ? 4 : 0);
    const owner = city.isEmptyCity() ? undefined : LegionData.getLegionSimpleInfo(city.m_nLegionID);
    view.getChild('gueishu').text = owner
      ? ComFunConfig.getFormatName(owner.strIconName, owner.strName)
      : text(Text.NOBODY);
    view.getChild('btn_giveup').grayed = !inst.factionJudge('drop');
    view.getChild('zhuangtai').text = text(STATE_TEXTS[city.m_nState] ?? STATE_TEXTS[0]);
    view.getChild('buduei').text = String(city.m_defNum);
    view.getChild('hueifu').text = `(${text(RECOVERY_TEXT, 1, this.recoveredEachMinute())})`;
    view.getChild('lv').text = String(city.m_cityLevel);
    const [key, share, flat] = (row?.buff ?? '').split(':');
    const name = key ? TemplateReader.getPropertyToName(key) : '';
    view.getChild('buff').text = key ? `${name} +${share}%\n${name} +${flat}` : '';
    const colour = CityData.inst.isDominate(this.CityID)
      ? GameDataConfig.RGB_C_ZiSeManZuLvColor
      : GameDataConfig.RGB_C_JINGSHIHONGColor;
    const points = `[color=${colour}]${CityData.getDominateNum()}[/color]`;
    view.getChild('text_dominate').text = LegionData.isHaveLegion()
      ? text(DOMINION_TEXT, row?.dominate, points, CityData.getMaxDominateNum())
      : text(DOMINION_ALONE_TEXT, row?.dominate);
    this.UpData();
  }

  private recoveredEachMinute(): number {
    const { m_temCity, m_nLegionID, m_propertySMap } = this.city;
    const pause = m_temCity ? recoveryTime(m_temCity, m_nLegionID) : 0;
    const bonus = ManageBasis.CrossServerLogic?.isCrossService() ? (m_propertySMap.czarmycdPer ?? 0) : 0;
    return pause ? Math.round((100 * MINUTE * (1 + bonus / 10_000)) / pause) / 100 : 0;
  }

  private UpData(): void {
    const { view, city } = this;
    const { inst } = LegionData;
    const grade = city.m_temCity?.cityType ?? 0;
    const text = TemplateReader.getLanguageById2;
    const declare = view.getChild('btn_DeclareWar');
    const fire = view.getChild('btn_Fire');
    const send = view.getChild('btn_Redeploy');
    const isOurs = city.isAttackedByMyLegion();
    const armies = inst.m_aryLegionBarracksArmy.length;
    declare.title = `${text(isOurs ? DECLARED_TEXT : Text.DECLARE_WAR)}(${inst.m_nDeclareWarNumber})`;
    fire.title =
      grade === CAPITAL
        ? text(Text.RALLY)
        : city.isFire() && LegionData.isHaveLegion()
          ? text(Text.CANCEL_RALLY)
          : `${text(Text.RALLY)}(${inst.getSurplusJihuoValue()})`;
    send.title = text(Text.SEND_TROOPS, armies);
    if (grade === CAPITAL || !LegionData.isHaveLegion()) {
      declare.enabled = fire.enabled = send.enabled = grade !== CAPITAL;
      return;
    }
    declare.enabled = grade >= DECLARED_FROM && city.m_nState === CityState.PEACE && !city.isMyLegion();
    const isFortress = grade >= DECLARED_FROM && city.isPlayerCity();
    const needsWar = isFortress && !city.isAttackedByLand();
    // An NPC army that is still on its way is no reason to call the legion yet.
    const isFoughtFor = city.m_nState >= CityState.DECLARED && !needsWar;
    fire.enabled = city.isFire() || (!city.isMyLegion() && (!isFortress || isOurs || isFoughtFor));
    send.enabled =
      armies > 0 && (!needsWar || (city.m_nState !== CityState.PROTECTED && (city.isMyLegion() || isOurs)));
  }

  private DeclareWar(): void {
    if (!act.isWarTime(true) || !act.hasRight('declare') || !act.hasDeclaration()) return;
    const { city } = this;
    const { m_nCityID: cityID, m_temCity } = city;
    const declare = () => {
      this.closeInterface();
      LegionLogic.sendDeclareWar({ cityID });
    };
    act.warnOfLimits(cityID, act.FULL_DECLARE_TEXT, act.NO_ROAD_DECLARE_TEXT, declare, () =>
      confirmThen(TemplateReader.getLanguageById2(act.ASK_DECLARE_TEXT, m_temCity?.name), declare, () => city.m_nState),
    );
  }

  private Giveup(): void {
    if (!act.isWarTime()) return;
    if (!LegionData.inst.factionJudge('drop')) {
      prompt(Text.MAY_NOT_GIVE_UP);
      this.closeInterface();
      return;
    }
    const { city } = this;
    const { m_nCityID: cityID, m_temCity } = city;
    const pointsLeft = CityData.getDominateNum() - (m_temCity?.dominate ?? 0);
    const level = LegionData.getNowTZlevel(pointsLeft);
    confirmThen(
      TemplateReader.getLanguageById2(Text.ASK_GIVE_UP_CITY, pointsLeft, CityData.getMaxDominateNum(), level),
      () => LegionLogic.sendGiveUp({ cityID }),
      () => city.isMyLegion(),
    );
  }

  private Redeploy(): void {
    if (!act.isWarTime()) return;
    const armies = LegionData.inst.m_aryLegionBarracksArmy;
    // Every member may send his own groups. Sending the groups of other members needs the right "team".
    const hasOwn = armies.some(({ m_nPlayerUID }) => m_nPlayerUID === CharData.playerUid);
    if (!hasOwn && !act.hasRight('team')) return;
    if (!armies.length) {
      prompt(NO_ARMIES_TEXT);
      return;
    }
    if (act.awaitsDeclaration(this.city)) {
      prompt(Text.NOT_DECLARED);
      return;
    }
    const cityID = this.CityID;
    const choose = () => {
      this.closeInterface();
      openPanel(P.LEGION_MAP_CITY_DISPATCH_WND, { cityID });
    };
    const { inst } = CityData;
    const wars = inst.warsBefore(cityID);
    if (this.city.isAttackedByLand()) choose();
    else if (!inst.isDominate(cityID, wars)) confirmThen(TemplateReader.getLanguageById(Text.SEND_THOUGH_FULL), choose);
    else if (!inst.isCityRoute(cityID, wars))
      confirmThen(TemplateReader.getLanguageById(Text.SEND_WITHOUT_ROAD), choose);
    else choose();
  }

  private JumpCrusade(): void {
    const plan = this.city.getTFState();
    if (!LegionData.inst.factionJudge('Crusade')) prompt(MAY_NOT_PLAN_TEXT);
    else if (plan === CrusadePlan.ALL_TAKEN || plan === CrusadePlan.NO_ROOM) prompt(Text.EVERY_HOUR_TAKEN);
    else {
      const tab = this.CityID;
      this.closeInterface();
      openPanel(P.LEGION_TF);
      openPanel(P.LEGION_TF_CREATE);
      openPanel(P.LEGION_TF_SELECT_CITY, { tab });
    }
  }
}
