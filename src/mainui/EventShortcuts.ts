import { ActivityLogic } from '../activity/ActivityLogic';
import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { numberSetting } from '../core/numberSetting';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { PalaceData } from '../court/PalaceData';
import { PalaceLogic } from '../court/PalaceLogic';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import type { UiObject } from '../engine/ui/UiObject';
import { ActivityCrossPreheatLogic } from '../events/ActivityCrossPreheatLogic';
import { ServerMissionLogic } from '../events/ServerMissionLogic';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { ShopLogic } from '../shop/ShopLogic';
import { CityData } from '../worldmap/CityData';
import { CAPITAL, WarType } from '../worldmap/cityRules';

const SIEGE_TAB_SECONDS_SETTING = 503020;
const UNDER_ATTACK_TEXT = 501024;
const CITY_ATTACK_IN_TEXT = 503068;
const WAR_TONIGHT_TEXT = 503135;
const SERVER_UNDER_ATTACK_TEXT = 108406;
const ATTACK_IN_TEXT = 503067;
const EVENING_HOUR = 17;
const READY_COLOR = '#54FFA0';

/**
 * The shortcut that announces the next attack of computer enemies: the server missions while their first war mission is
 * not done, otherwise the city war.
 */
enum Attack {
  NONE,
  CITY_WAR,
  SERVER_MISSION,
}

type Item = UiOf<'MainInterface/MainInterface_UnderUi.lst_right_item'>;

/** The column of shortcuts at the right edge: wars, missions, troops and the palace, each with its latest news. */
export class EventShortcuts {
  private readonly m_aryRightYBtn: readonly { name: string; functionId: F }[] = [
    { name: 'LegionCitywar', functionId: F.LEGION },
    { name: 'serverMission', functionId: F.SERVER_MISSION },
    { name: 'budui', functionId: F.TROOPS },
    { name: 'Palace', functionId: F.PALACE },
  ];
  private m_aryRightYShow = this.m_aryRightYBtn;
  private m_npcAtkType = Attack.NONE;
  private m_npcAtkTime = 0;
  private isAttacked = false;
  private countdown: { item: Item; text: TextId } | null = null;

  constructor(
    private readonly list: UiList,
    press: (item: UiObject) => void,
  ) {
    list.setRenderer(this, this.onRenderRightY);
    list.on('clickitem', this, press);
  }

  /** Whether the shortcuts react to taps. */
  set touchable(value: boolean) {
    this.list.touchable = value;
  }

  find(name: string): UiObject | null {
    return this.list.children.find((item) => item.name === name) ?? null;
  }

  updateRightYBtn(): void {
    this.m_aryRightYShow = this.list.visible
      ? this.m_aryRightYBtn.filter(({ functionId }) => FunctionManage.inst.IsOpen(functionId))
      : [];
    this.countdown = null;
    this.updateAtkRemainState();
    this.list.numItems = this.m_aryRightYShow.length;
  }

  /** Updates the news and the red dot of the shortcut to one game feature, or of all shortcuts if `functionId` is 0. */
  updateRightYBtnRedP(functionId = 0): void {
    if (!this.list.visible) return;
    this.updateAtkRemainState();
    for (const item of this.list.children)
      if (!functionId || item.data === functionId) this.setRightYBtnRedp(item as Item);
  }

  /** Called every second: updates the countdown to the next attack. */
  cutDown(): void {
    if (this.isAttacked !== CityData.inst.isNpcAtkStart()) this.updateRightYBtn();
    if (!this.countdown) return;
    const { item, text } = this.countdown;
    if (this.secondsLeft <= 0) this.updateRightYBtn();
    else item.getChild('text_tips').text = this.countedText(text);
  }

  isSiegeNear(): boolean {
    const seconds = this.secondsLeft;
    return (
      CityData.inst.getEliteSiege() ||
      (this.m_npcAtkType !== Attack.NONE && seconds > 0 && seconds < numberSetting(SIEGE_TAB_SECONDS_SETTING))
    );
  }

  private onRenderRightY(index: number, item: UiObject): void {
    const { name, functionId } = this.m_aryRightYShow[index];
    item.name = name;
    item.data = functionId;
    this.setRightYBtnRedp(item as Item);
  }

  private setRightYBtnRedp(item: Item): void {
    const arrow = item.getChild('ani_up');
    const text = item.getChild('text_tips');
    arrow.visible = false;
    item.getChild('gp_tips').visible = false;
    text.stroke = 0;
    text.color = '#ffffff';
    item.setPage('c_demon', 0);
    item.setPage('c_auto', 0);
    const needsAttention = this.draw(item);
    item.getChild('ani_down').visible = needsAttention && !arrow.visible;
  }

  /** Draws the news of a shortcut. Returns true if the shortcut needs the player's attention. */
  private draw(item: Item): boolean {
    switch (item.data as F) {
      case F.LEGION:
        return this.drawCityWar(item);
      case F.SERVER_MISSION:
        return this.drawServerMission(item);
      case F.TROOPS:
        return drawTroops(item);
      case F.PALACE:
        return drawPalace(item);
      default:
        return false;
    }
  }

  private drawCityWar(item: Item): boolean {
    item.setPage('c_type', 0);
    item.getChild('ani_up').visible = LegionData.isTFCityWar();
    if (getTfEntryState()) {
      const text = item.getChild('text_tips');
      showNews(item, TemplateReader.getLanguageById(Text.REWARD_READY));
      text.color = READY_COLOR;
      text.stroke = 2;
    }
    if (isFirstMissionOpen()) item.getChild('gp_tips').visible = false;
    else if (citywarType() === Attack.CITY_WAR) showAttackNews(item, UNDER_ATTACK_TEXT);
    else if (this.m_npcAtkType === Attack.CITY_WAR) this.countDown(item, CITY_ATTACK_IN_TEXT);
    else if (
      FunctionManage.inst.IsOpen(F.MAP_CITY_FIGHTING) &&
      TimeUtil.getTimeHours(TimeUtil.curStimeStamp) >= EVENING_HOUR
    )
      showNews(item, TemplateReader.getLanguageById(WAR_TONIGHT_TEXT));
    return (
      LegionData.isHaveLegion() &&
      (LegionLogic.isTFShowRedDot() ||
        LegionLogic.isHarvestShowRedDot() ||
        ShopLogic.isShowRedDotLegionCityWar() ||
        LegionData.isZhuanpanShowRedDot() ||
        CityData.inst.ShowDemonArmyRedPoint())
    );
  }

  private drawServerMission(item: Item): boolean {
    if (citywarType() === Attack.SERVER_MISSION) showAttackNews(item, SERVER_UNDER_ATTACK_TEXT);
    else if (this.m_npcAtkType === Attack.SERVER_MISSION) this.countDown(item, ATTACK_IN_TEXT);
    const preheat = !!ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_PREHEAT);
    const competing = !!ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_COMPETING);
    item.getChild('ani_up').visible = preheat || competing;
    item.setPage('c_type', competing ? 4 : preheat ? 3 : ServerMissionLogic.inst.isFirstRound() ? 1 : 2);
    return preheat ? ActivityCrossPreheatLogic.getShopRedPoint() : ServerMissionLogic.isShowRedDot();
  }

  // Countdown to the next attack

  private get secondsLeft(): number {
    return this.m_npcAtkTime - TimeUtil.curStimeStamp;
  }

  private countedText(text: TextId): string {
    return TemplateReader.getLanguageById2(text, ComFunConfig.frameTime(this.secondsLeft));
  }

  private countDown(item: Item, text: TextId): void {
    showNews(item, this.countedText(text));
    this.countdown = { item, text };
  }

  private updateAtkRemainState(): void {
    this.m_npcAtkType = Attack.NONE;
    this.m_npcAtkTime = 0;
    this.isAttacked = CityData.inst.isNpcAtkStart();
    if (this.isAttacked) return;
    const attackedCity = [...CityData.inst.m_mapCity.values()].find(
      (city) => city.m_nWarType === WarType.NPC && city.m_temCity?.cityType !== CAPITAL,
    );
    if (!attackedCity || attackedCity.m_nAtkRemain <= TimeUtil.curStimeStamp) return;
    const isMission = isFirstMissionOpen();
    this.m_npcAtkType = isMission ? Attack.SERVER_MISSION : Attack.CITY_WAR;
    this.m_npcAtkTime = isMission ? attackedCity.m_nAtkRemain : CityData.getNpcAtkTime();
  }
}

function drawTroops(item: Item): boolean {
  const groups = PlayerGroupsData.inst;
  item.getChild('ani_up').visible = PlayerGroupsData.checkGuide(F.TROOPS_AUTO_CW, false);
  item.setPage('c_auto', groups.getGroupsIsAutoING() ? 2 : 1);
  item.setPage('c_type', 5);
  return groups.AutoCWRewardRedP || groups.AutoQHRewardRedP;
}

function drawPalace(item: Item): boolean {
  const palace = PalaceData.inst;
  item.setPage('c_type', 6);
  item.setPage('c_open', palace.checkMinisterPowerIsOpen());
  item.getChild('ani_up').visible = CityData.inst.IsShowOfficerReportRedp();
  return (
    palace.IsShowIdleRed() ||
    palace.IsShowKingPalaceRedPiont() ||
    palace.getMinisterPowerRed() ||
    PalaceLogic.inst.IsShowVisitRed() ||
    CityData.inst.isShowCollectionRed()
  );
}

function showNews(item: Item, text: string): void {
  item.getChild('gp_tips').visible = true;
  item.getChild('text_tips').text = text;
}

function showAttackNews(item: Item, text: TextId): void {
  showNews(item, TemplateReader.getLanguageById(text));
  item.setPage('c_demon', 1);
}

/** Whether the player can claim a reward for a crusade (a planned attack on a city by the members of his legion). */
function getTfEntryState(): boolean {
  return (LegionData.inst.m_aryTF ?? []).some(
    ({ cityId }) => LegionData.getTfAwardState(CityData.inst.getCityInfo(cityId)) === 1,
  );
}

function citywarType(): Attack {
  if (!FunctionManage.inst.IsOpen(F.MAP_CITY_FIGHTING) || !CityData.inst.isNpcAtkStart()) return Attack.NONE;
  return isFirstMissionOpen() ? Attack.SERVER_MISSION : Attack.CITY_WAR;
}

/** Whether the server still has to do its first mission about city wars. */
function isFirstMissionOpen(): boolean {
  return ServerMissionLogic.inst.isFirstWarMissionOpen();
}
