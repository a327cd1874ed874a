import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { text } from '../../core/languageText';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { DAY, HOUR } from '../../core/day';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Page } from '../../ui/framework/Page';
import { CityData } from '../../worldmap/CityData';
import { enterWar } from '../territory/cityActions';
import { goToCity } from '../../worldmap/goToCity';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import type { CrusadeDetail, CrusadeInfo } from '../crusadeRecords';
import { fillCrusadeRewards, showCrusadeRewards } from './crusadeRewards';

const PREVIEW_SETTING = 601026;
const LEFT_TODAY_TEXT = 601768;
const STARTS_IN_TEXT = 601766;
const JOINED_TEXT = 601776;
const ENDS_IN_TEXT = 601780;
const MINUTES_AGO_TEXT = 601769;
const HOURS_AGO_TEXT = 601770;
const DAYS_AGO_TEXT = 601771;
const JOINS_YOU_TEXT = 601772;
const ANSWERS_TEXT = 503071;
const CALL_IN_TEXT = 601815;
const CALL_TEXT = 601823;
const CITY_LEVEL_TEXT = 601854;
const POWER_TEXT = 601855;
const LOG_TEXTS: readonly number[] = [Text.ARMY_HAS_ARRIVED, Text.CRUSADE_BEATEN, Text.ARMY_HAS_FALLEN];

/** State of a crusade. The values are the pages of the controller `c_state` of its list entry. */
enum Stage {
  PLANNED = 1,
  FIGHTING,
  WON,
  LOST,
}

/** Pages of the controller `c_state` of the window. */
enum Details {
  BEFORE_RESULT,
  RESULT,
  NO_CRUSADE,
}

/** Answer of a member to a crusade. */
const JOINED = 1;
/** The player can claim the reward for a freed city. See `getTfAwardState`. */
const CLAIMABLE = 1;

/**
 * The legion's crusades (planned attacks on cities that members can join), and details of the selected one: before the
 * battle the members who have joined, later the course of the battle. `choose` selects a crusade and requests its
 * details. `update` draws the page, and `timeUpdate` the countdowns each second.
 */
export class LegionCityWar_TF extends Page<'Legion/win_CrusadeMain3'> {
  private crusades: CrusadeInfo[] = [];
  /** Uid of the selected crusade. An index would not do, since the order of the list changes. */
  private chosenUid = 0;
  /** Id of the city whose crusade was requested. Kept because the list may arrive later. */
  private wantedCity = 0;

  constructor() {
    super('Legion/win_CrusadeMain3');
    const { view } = this;
    const list = view.getChild('list_item');
    list.setRenderer(this, this.onRenderItem);
    view.getChild('list_log').setRenderer(this, this.drawLog);
    view.getChild('lst_rank').setRenderer(this, this.drawRank);
    view
      .getChild('btn_build')
      .onClick(this, () =>
        LegionData.getTFSurplusCreateValue() > 0 ? openPanel(P.LEGION_TF_CREATE) : prompt(Text.NO_CRUSADES_LEFT),
      );
    view.getChild('btn_add').onClick(this, () => LegionLogic.sendFactionCrusadeCityResponseCrusade(this.chosenUid, 1));
    view.getChild('btn_add2').onClick(this, () => {
      if (this.current && !LegionData.getTFCallCD(this.current.callCollTime))
        LegionLogic.sendFactionCrusadeCityCallCrusade(this.chosenUid);
    });
    view.getChild('btn_jump').onClick(this, () => {
      if (this.current) goToCity(this.current.cityId);
    });
    view.getChild('btn_jump2').onClick(this, () => {
      if (this.current) enterWar(this.current.cityId);
    });
  }

  /**
   * Shows the legion's crusades (planned attacks on cities). Selects the one against the city `record.tab`, otherwise
   * the first one.
   */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const { inst } = LegionData;
    // The red dot that reminds the player to plan a crusade disappears.
    inst.isTFShowRedDot = false;
    // The details of the crusade that was shown last.
    inst.m_msgTFInfo = null;
    GameEventManager.event(E.LEGION_TF_UPDATE);
    this.wantedCity = record?.tab ?? 0;
    this.choose(this.firstCrusade(inst.m_aryTF ?? []));

    GameEventManager.on(E.LEGION_TF_UPDATE, this, this.crusadesChanged);
    for (const event of [E.LEGION_TF_INFO_UPDATE, E.LEGION_MEMBER, E.CITY_UPDATE])
      GameEventManager.on(event, this, this.update);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);
    return true;
  }

  protected override onNewDay(): void {
    this.updateWithDetails();
  }

  /** Uid of the crusade against the wanted city, otherwise of the first one; 0 if there is none. */
  private firstCrusade(crusades: readonly CrusadeInfo[]): number {
    return (crusades.find(({ cityId }) => cityId === this.wantedCity) ?? crusades[0])?.crusadeCityUid ?? 0;
  }

  private choose(uid: number): void {
    this.chosenUid = uid;
    this.updateWithDetails();
  }

  /**
   * Redraws the crusades (planned attacks on cities) after a change. If the player has just planned one, selects it.
   */
  private crusadesChanged(): void {
    const isNew = (uid: number) => !this.crusades.some(({ crusadeCityUid }) => crusadeCityUid === uid);
    const ownNewCrusade = LegionData.inst.m_aryTF?.find(
      ({ crusadeCityUid, playerName }) => playerName === CharData.charName && isNew(crusadeCityUid),
    );
    if (this.current && ownNewCrusade) this.chosenUid = ownNewCrusade.crusadeCityUid;
    this.updateWithDetails();
  }

  private updateWithDetails(): void {
    this.update();
    if (this.current) LegionLogic.sendFactionCrusadeCityGetResponseCrusadeDetailedInfo(this.chosenUid);
  }

  /** Draws the list of crusades (planned attacks on cities) and the details of the selected one. */
  private update(): void {
    const { view } = this;
    const { inst } = LegionData;
    const mayPlanCrusades = inst.factionJudge('Crusade');
    view.setPage('c_release', mayPlanCrusades);
    // How many crusades the legion may still plan today.
    const crusadesLeft = LegionData.getTFSurplusCreateValue();
    const color = crusadesLeft > 0 ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
    view.getChild('btn_build').getChild('text_desc').text = text(
      LEFT_TODAY_TEXT,
      ComFunConfig.frameColor(String(crusadesLeft), color),
    );

    this.crusades = (inst.m_aryTF ?? []).slice(0, numberSetting(Setting.CRUSADES_SHOWN));
    const selectedCrusade = this.crusades.find(({ crusadeCityUid }) => crusadeCityUid === this.chosenUid);
    const isSelectedOneGone = !selectedCrusade && this.crusades.length > 0;
    if (isSelectedOneGone) {
      // `choose` selects another crusade and calls this function again.
      this.choose(this.firstCrusade(this.crusades));
      return;
    }

    // While there is no crusade to join, planning one is the main action.
    view.getChild('btn_build').setPage('c_main', !selectedCrusade);
    this.drawList();
    if (selectedCrusade) this.drawCrusade(selectedCrusade);
    else {
      view.setPage('c_state', Details.NO_CRUSADE);
      fillCrusadeRewards(view.getChild('lst_rewards'), TemplateReader.getGameConfig(PREVIEW_SETTING));
    }
  }

  /** Shows the details of a crusade: its city, its rewards, the participants or the battle, and what the player can do. */
  private drawCrusade(crusade: CrusadeInfo): void {
    const { view } = this;
    // The player has seen its news now: the bubble that reports them disappears.
    LegionLogic.setViewTFState(crusade.crusadeCityUid);
    const stage = stageOf(crusade);
    view.setPage('c_state', crusade.battleEndTime ? Details.RESULT : Details.BEFORE_RESULT);

    // What the player can do now: call the members to the battle, join the crusade, or claim the reward.
    const mayLeadCrusades = LegionData.inst.factionJudge('Crusade');
    const canCallMembers = stage === Stage.FIGHTING && mayLeadCrusades;
    const canJoin = stage === Stage.PLANNED && crusade.responseStatus !== JOINED;
    view.setPage('c_together', canCallMembers);
    view.setPage('c_leader', canJoin);
    view.setPage('c_rewards', stage === Stage.WON && isRewardClaimable(crusade));

    const { cityId } = crusade;
    const row = cityRow(cityId);
    view.getChild('text_title').text = text(Text.CRUSADE_AGAINST, row?.name);
    view.getChild('lod_castle').url = ResConfig.getCityIconByID(cityId, 'neutral');
    view.getChild('text_city').text = text(CITY_LEVEL_TEXT, CityData.inst.getCityInfo(cityId)?.m_cityLevel ?? 0);
    view.getChild('text_num').text = text(Text.GARRISON, row?.defNum);
    view.getChild('text_power').text = text(POWER_TEXT, ComFunConfig.frameValue2(row?.power_show ?? 0));
    showCrusadeRewards(view.getChild('lst_rewards1'), view.getChild('lst_rewards2'), cityId);

    const { detail } = this;
    const log = stage === Stage.PLANNED ? detail?.responseCrusadeInfo : detail?.crusadeCityBattleInfo;
    view.getChild('list_log').numItems = log?.length ?? 0;
    view.getChild('lst_rank').numItems = detail?.crusadeCityBattleResultInfo.length ?? 0;
    this.timeUpdate();
  }

  private get current(): CrusadeInfo | undefined {
    return this.crusades.find(({ crusadeCityUid }) => crusadeCityUid === this.chosenUid);
  }

  /** Details of the selected crusade; null while only those of another one have been received. */
  private get detail(): CrusadeDetail | null {
    const { m_msgTFInfo } = LegionData.inst;
    return m_msgTFInfo?.crusadeCityInfos?.crusadeCityUid === this.chosenUid ? m_msgTFInfo : null;
  }

  private drawList(): void {
    const list = this.view.getChild('list_item');
    list.numItems = this.crusades.length;
    list.selectedIndex = this.crusades.findIndex(({ crusadeCityUid }) => crusadeCityUid === this.chosenUid);
  }

  /**
   * Updates the times each second: the date of the selected crusade, how long until it starts, and when its members can
   * be called again.
   */
  private timeUpdate(): void {
    const { current, view } = this;
    if (!current) return;
    // Each crusade in the list has a countdown too.
    this.drawList();
    view.getChild('text_desc').text = dateAndCountdown(current);
    const secondsToNextCall = LegionData.getTFCallCD(current.callCollTime);
    view.getChild('btn_add2').title = secondsToNextCall
      ? text(CALL_IN_TEXT, ComFunConfig.frameTimeFM(secondsToNextCall))
      : text(CALL_TEXT);
  }

  /**
   * Draws a crusade (planned attack on a city) in the list. Its page `c_state` shows only the texts that fit its stage.
   */
  private onRenderItem(index: number, item: UiButton<'Legion/win_CrusadeMain3.list_item_item'>): void {
    const crusade = this.crusades[index];
    const timeUntil = (until: number) => ComFunConfig.frameTime(Math.max(0, until - CharData.time));
    item.name = `crusade_${crusade.cityId}`;
    item.setPage('c_state', stageOf(crusade));
    item.getChild('lod_castle').url = ResConfig.getCityIconByID(crusade.cityId, 'neutral');
    item.getChild('text_title').text = text(Text.CRUSADE_AGAINST, cityRow(crusade.cityId)?.name);
    item.getChild('text_begin_time').text = text(STARTS_IN_TEXT, timeUntil(crusade.startTime)).trim();
    item.getChild('text_person_num').text = text(JOINED_TEXT, crusade.responseNum);
    item.getChild('text_end_time').text = text(ENDS_IN_TEXT, timeUntil(LegionData.getTFMaxEndTime(crusade.startTime)));
    item.getChild('text_result_time').text = crusade.battleEndTime ? endText(crusade) : '';
    item.offAll(this);
    item.onClick(this, this.choose, [crusade.crusadeCityUid]);
  }

  /**
   * Draws a line about the selected crusade: before the battle, a member who has joined; later, an event of the battle.
   */
  private drawLog(index: number, item: UiOf<'Legion/win_CrusadeMain3.list_log_item'>): void {
    const { detail, current } = this;
    if (!detail || !current) return;
    const isPlanned = stageOf(current) === Stage.PLANNED;
    const [description, time] = isPlanned
      ? answerLine(detail.responseCrusadeInfo[index], current.playerName)
      : battleLine(detail.crusadeCityBattleInfo[index]);
    item.getChild('text_desc').text = description;
    item.getChild('text_time').text = timeSince(time);
  }

  private drawRank(index: number, item: UiOf<'Legion/win_CrusadeMain3.lst_rank_item'>): void {
    const result = this.detail?.crusadeCityBattleResultInfo[index];
    if (!result) return;
    item.getChild('text_rank').text = String(index + 1);
    item.getChild('text_name').text = result.playerName;
    item.getChild('text_desc1').text = String(result.killArmyNum);
    item.getChild('text_desc2').text = String(result.reviveTimes);
  }
}

function stageOf({ startTime, battleEndTime, crusadeResult }: CrusadeInfo): Stage {
  if (battleEndTime) return crusadeResult === 1 ? Stage.WON : Stage.LOST;
  return CharData.time < startTime ? Stage.PLANNED : Stage.FIGHTING;
}

const cityRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.CITY, id);

function timeSince(time: number): string {
  const passed = CharData.time - time;
  if (passed < HOUR) return text(MINUTES_AGO_TEXT, Math.max(1, Math.floor(passed / 60)));
  return passed < DAY ? text(HOURS_AGO_TEXT, Math.floor(passed / HOUR)) : text(DAYS_AGO_TEXT, Math.floor(passed / DAY));
}

/** Whether the crusade has freed its city and the player has not claimed his reward yet. */
function isRewardClaimable({ startTime, cityId }: CrusadeInfo): boolean {
  const isCityStillFree = CharData.time < LegionData.getTFMaxEndTime(startTime);
  return isCityStillFree && LegionData.getTfAwardState(CityData.inst.getCityInfo(cityId)) === CLAIMABLE;
}

/** Time since the end of the battle; after a day, its date. */
const endText = ({ battleEndTime }: CrusadeInfo): string =>
  CharData.time - battleEndTime < DAY ? timeSince(battleEndTime) : TimeUtil.getDateTimeStr(battleEndTime, TimeUtil.ymd);

/** Date and city of a crusade. Until it starts, a countdown follows. */
function dateAndCountdown({ startTime, cityId }: CrusadeInfo): string {
  const day = TimeUtil.getDateTimeStr(startTime, TimeUtil.ymd).trim();
  const date = text(Text.CRUSADE_DATE, day, cityRow(cityId)?.name);
  const secondsToStart = startTime - CharData.time;
  return secondsToStart >= 0 ? `${date},${text(STARTS_IN_TEXT, ComFunConfig.frameTime(secondsToStart))}` : date;
}

/** A member who has joined the crusade of `leader`, as text, and the time of his answer. */
function answerLine(
  { playerName, responseTime }: CrusadeDetail['responseCrusadeInfo'][number],
  leader: string,
): [string, number] {
  const isOwnCrusade = leader === CharData.charName;
  return [isOwnCrusade ? text(JOINS_YOU_TEXT, playerName) : text(ANSWERS_TEXT, playerName, leader), responseTime];
}

/** An event of a crusade's battle as text, and its time. Texts that are not in `LOG_TEXTS` are left empty. */
function battleLine(event: CrusadeDetail['crusadeCityBattleInfo'][number]): [string, number] {
  const { languageId, playerName, armyName, armyNum, battleTime } = event;
  const values = languageId === Text.CRUSADE_BEATEN ? [playerName, armyName, armyNum] : [playerName, armyNum];
  return [LOG_TEXTS.includes(languageId) ? text(languageId as TextId, ...values) : '', battleTime];
}
