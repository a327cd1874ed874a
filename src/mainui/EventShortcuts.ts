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
import { IsShowKingPalaceRedPiont } from '../court/kingsTreasure';
import { IsShowVisitRed } from '../court/palaceDots';

const SIEGE_TAB_SECONDS_SETTING = 503020;
const UNDER_ATTACK_TEXT = 501024;
const CITY_ATTACK_IN_TEXT = 503068;
const WAR_TONIGHT_TEXT = 503135;
const SERVER_UNDER_ATTACK_TEXT = 108406;
const ATTACK_IN_TEXT = 503067;
const EVENING_HOUR = 17;
const REWARD_COLOR = '#54FFA0';
/** Value of `getTfAwardState`. */
const REWARD_CLAIMABLE = 1;

/** Pages of the controller `c_type`: picture and title of a shortcut. */
enum Look {
  CITY_WAR,
  MISSIONS_FIRST_ROUND,
  MISSIONS_LATER_ROUNDS,
  SEASON_AHEAD,
  SEASON,
  TROOPS,
  PALACE,
}

/** Pages of the controller `c_auto`: title of the shortcut to the troops. */
enum TroopsTitle {
  NONE,
  TROOPS,
  ON_DUTY,
}

/**
 * The shortcut that announces the attacks of computer players on cities: the server missions while their first war
 * mission is not done, otherwise the city war.
 */
enum Attack {
  NONE,
  CITY_WAR,
  SERVER_MISSION,
}

/** The next attack of computer players: the shortcut that counts down to it, and the time when it begins. */
interface NextAttack {
  shortcut: Attack;
  arrival: number;
}
const NO_ATTACK: NextAttack = { shortcut: Attack.NONE, arrival: 0 };

type Item = UiOf<'MainInterface/MainInterface_UnderUi.lst_right_item'>;

/**
 * The column of shortcuts at the right edge: wars, missions, troops and the palace, each with its latest news. The news
 * can be an attack of computer players, for example with the time until it begins, or a reward.
 *
 * `setRightYBtnRedp` draws the news of a shortcut. `cutDown` is called every second, and updates the countdown to the
 * next attack.
 */
export class EventShortcuts {
  private readonly m_aryRightYBtn: readonly { name: string; functionId: F }[] = [
    { name: 'LegionCitywar', functionId: F.LEGION },
    { name: 'serverMission', functionId: F.SERVER_MISSION },
    { name: 'budui', functionId: F.TROOPS },
    { name: 'Palace', functionId: F.PALACE },
  ];
  private m_aryRightYShow = this.m_aryRightYBtn;
  private m_npcAtkType = Attack.NONE;
  /** Time of the next attack, in seconds. */
  private m_npcAtkTime = 0;
  /** Whether computer players were attacking a city at the last check. */
  private wasAttacked = false;
  /** The shortcut that counts down to the next attack, and the text for the remaining time. */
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
    const hasAttackBegunOrEnded = this.wasAttacked !== CityData.inst.isNpcAtkStart();
    if (hasAttackBegunOrEnded) this.updateRightYBtn();
    if (!this.countdown) return;
    const { item, text } = this.countdown;
    if (this.secondsLeft <= 0) this.updateRightYBtn();
    else item.getChild('text_tips').text = this.countdownText(text);
  }

  /** Whether computer players attack a city soon, or their strongest army is on its way or fighting. */
  isSiegeNear(): boolean {
    const seconds = this.secondsLeft;
    const isAttackNear =
      this.m_npcAtkType !== Attack.NONE && seconds > 0 && seconds < numberSetting(SIEGE_TAB_SECONDS_SETTING);
    return CityData.inst.getEliteSiege() || isAttackNear;
  }

  private onRenderRightY(index: number, item: UiObject): void {
    const { name, functionId } = this.m_aryRightYShow[index];
    item.name = name;
    item.data = functionId;
    this.setRightYBtnRedp(item as Item);
  }

  /** Draws the latest news of a shortcut. It has either a red dot or an animation that attracts more attention. */
  private setRightYBtnRedp(item: Item): void {
    clearNews(item);
    const canDoSomething = this.drawNews(item);
    const [animation, redDot] = [item.getChild('ani_up'), item.getChild('ani_down')];
    redDot.visible = canDoSomething && !animation.visible;
  }

  /** Draws the news of a shortcut. Returns whether the player can claim or do something there. */
  private drawNews(item: Item): boolean {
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

  /** Draws the shortcut to the city wars. Returns whether the player can claim or do something there. */
  private drawCityWar(item: Item): boolean {
    item.setPage('c_type', Look.CITY_WAR);
    // A crusade is an attack of the player's legion on a city.
    const isCrusadeFighting = LegionData.isTFCityWar();
    item.getChild('ani_up').visible = isCrusadeFighting;
    // The shortcut to the server missions has the news about wars until the first war mission is done.
    if (!isFirstMissionOpen()) {
      const hasCrusadeReward = getTfEntryState();
      if (hasCrusadeReward) showCrusadeReward(item);
      // News about wars replace the text about the reward.
      if (citywarType() === Attack.CITY_WAR) showAttackNews(item, UNDER_ATTACK_TEXT);
      else if (this.m_npcAtkType === Attack.CITY_WAR) this.countDown(item, CITY_ATTACK_IN_TEXT);
      else if (isWarTonight()) showNews(item, TemplateReader.getLanguageById(WAR_TONIGHT_TEXT));
    }
    const canDoSomething = LegionData.isHaveLegion() && hasLegionDot();
    return canDoSomething;
  }

  /** Draws the shortcut to the server missions. Before and during a season, it leads to the season instead. */
  private drawServerMission(item: Item): boolean {
    if (citywarType() === Attack.SERVER_MISSION) showAttackNews(item, SERVER_UNDER_ATTACK_TEXT);
    else if (this.m_npcAtkType === Attack.SERVER_MISSION) this.countDown(item, ATTACK_IN_TEXT);
    item.getChild('ani_up').visible = isSeasonAhead() || isSeason();
    item.setPage('c_type', missionLook());
    return isSeasonAhead() ? ActivityCrossPreheatLogic.getShopRedPoint() : ServerMissionLogic.isShowRedDot();
  }

  // Countdown to the next attack

  private get secondsLeft(): number {
    return this.m_npcAtkTime - TimeUtil.curStimeStamp;
  }

  private countdownText(text: TextId): string {
    return TemplateReader.getLanguageById2(text, ComFunConfig.frameTime(this.secondsLeft));
  }

  private countDown(item: Item, text: TextId): void {
    showNews(item, this.countdownText(text));
    this.countdown = { item, text };
  }

  /** Finds out which shortcut counts down to the next attack of computer players, and when this attack begins. */
  private updateAtkRemainState(): void {
    const isAttackRunning = CityData.inst.isNpcAtkStart();
    this.wasAttacked = isAttackRunning;
    const { shortcut, arrival } = isAttackRunning ? NO_ATTACK : nextAttack();
    this.m_npcAtkType = shortcut;
    this.m_npcAtkTime = arrival;
  }
}

/** The first city on the map that computer players attack. The capital does not count. */
const firstTarget = () =>
  [...CityData.inst.m_mapCity.values()].find(
    (city) => city.m_nWarType === WarType.NPC && city.m_temCity?.cityType !== CAPITAL,
  );

function nextAttack(): NextAttack {
  const arrival = firstTarget()?.m_nAtkRemain ?? 0;
  const isArmyOnItsWay = arrival > TimeUtil.curStimeStamp;
  if (!isArmyOnItsWay) return NO_ATTACK;
  // The attacks belong to the first war mission until it is done.
  if (isFirstMissionOpen()) return { shortcut: Attack.SERVER_MISSION, arrival };
  // Armies may be on their way to several cities: count down to the first arrival.
  return { shortcut: Attack.CITY_WAR, arrival: CityData.getNpcAtkTime() };
}

/** Removes what `drawNews` has drawn before. */
function clearNews(item: Item): void {
  const text = item.getChild('text_tips');
  item.getChild('ani_up').visible = false;
  item.getChild('gp_tips').visible = false;
  text.stroke = 0;
  text.color = '#ffffff';
  item.setPage('c_demon', false);
  item.setPage('c_auto', TroopsTitle.NONE);
}

const isSeasonAhead = () => !!ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_PREHEAT);
const isSeason = () => !!ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_COMPETING);

function missionLook(): Look {
  if (isSeason()) return Look.SEASON;
  if (isSeasonAhead()) return Look.SEASON_AHEAD;
  return ServerMissionLogic.inst.isFirstRound() ? Look.MISSIONS_FIRST_ROUND : Look.MISSIONS_LATER_ROUNDS;
}

function isWarTonight(): boolean {
  return (
    FunctionManage.inst.IsOpen(F.MAP_CITY_FIGHTING) && TimeUtil.getTimeHours(TimeUtil.curStimeStamp) >= EVENING_HOUR
  );
}

/** Whether the player can claim or do something in the city wars of his legion. */
function hasLegionDot(): boolean {
  return (
    LegionLogic.isTFShowRedDot() ||
    LegionLogic.isHarvestShowRedDot() ||
    ShopLogic.isShowRedDotLegionCityWar() ||
    LegionData.isZhuanpanShowRedDot() ||
    CityData.inst.ShowDemonArmyRedPoint()
  );
}

/** Draws the shortcut to the troops. `ani_up` points out the automatic city wars until the player tries them. */
function drawTroops(item: Item): boolean {
  const groups = PlayerGroupsData.inst;
  item.getChild('ani_up').visible = PlayerGroupsData.checkGuide(F.TROOPS_AUTO_CW, false);
  item.setPage('c_auto', groups.getGroupsIsAutoING() ? TroopsTitle.ON_DUTY : TroopsTitle.TROOPS);
  item.setPage('c_type', Look.TROOPS);
  return groups.AutoCWRewardRedP || groups.AutoQHRewardRedP;
}

/** Draws the shortcut to the palace. `ani_up` draws attention to a new report about the player's office. */
function drawPalace(item: Item): boolean {
  const palace = PalaceData.inst;
  item.setPage('c_type', Look.PALACE);
  item.setPage('c_open', palace.checkMinisterPowerIsOpen());
  item.getChild('ani_up').visible = CityData.inst.IsShowOfficerReportRedp();
  return (
    // The king can fill a vacant post.
    palace.IsShowIdleRed() ||
    // The king can open his treasure.
    IsShowKingPalaceRedPiont() ||
    // The player can raise or activate one of the powers at court.
    palace.getMinisterPowerRed() ||
    // The player can pay his respects to the king, or the king must fill a post.
    IsShowVisitRed() ||
    // The player can collect the pay of his city office.
    CityData.inst.isShowCollectionRed()
  );
}

function showNews(item: Item, text: string): void {
  item.getChild('gp_tips').visible = true;
  item.getChild('text_tips').text = text;
}

function showCrusadeReward(item: Item): void {
  const text = item.getChild('text_tips');
  showNews(item, TemplateReader.getLanguageById(Text.REWARD_READY));
  text.color = REWARD_COLOR;
  text.stroke = 2;
}

function showAttackNews(item: Item, text: TextId): void {
  showNews(item, TemplateReader.getLanguageById(text));
  item.setPage('c_demon', true);
}

/** Whether the player can claim a reward for a crusade (a planned attack on a city by the members of his legion). */
function getTfEntryState(): boolean {
  return (LegionData.inst.m_aryTF ?? []).some(
    ({ cityId }) => LegionData.getTfAwardState(CityData.inst.getCityInfo(cityId)) === REWARD_CLAIMABLE,
  );
}

/** The shortcut that announces the attack of computer players that is being fought. `NONE` if there is none. */
function citywarType(): Attack {
  if (!FunctionManage.inst.IsOpen(F.MAP_CITY_FIGHTING) || !CityData.inst.isNpcAtkStart()) return Attack.NONE;
  return isFirstMissionOpen() ? Attack.SERVER_MISSION : Attack.CITY_WAR;
}

/** Whether the server still has to do its first mission about city wars. */
function isFirstMissionOpen(): boolean {
  return ServerMissionLogic.inst.isFirstWarMissionOpen();
}
