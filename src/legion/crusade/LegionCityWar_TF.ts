import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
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
import type { CrusadeDetail, CrusadeInfo } from '../legionRecords';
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
const LOG_TEXTS: readonly number[] = [601777, Text.CRUSADE_BEATEN, 601779];

enum Stage {
  PLANNED = 1,
  FIGHTING,
  WON,
  LOST,
}

function stageOf({ startTime, battleEndTime, crusadeResult }: CrusadeInfo): Stage {
  if (battleEndTime) return crusadeResult === 1 ? Stage.WON : Stage.LOST;
  return CharData.time < startTime ? Stage.PLANNED : Stage.FIGHTING;
}

const text = (id: TextId, ...values: unknown[]) => TemplateReader.getLanguageById2(id, ...values);
const cityRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.CITY, id);

function timeSince(time: number): string {
  const passed = CharData.time - time;
  if (passed < HOUR) return text(MINUTES_AGO_TEXT, Math.max(1, Math.floor(passed / 60)));
  return passed < DAY ? text(HOURS_AGO_TEXT, Math.floor(passed / HOUR)) : text(DAYS_AGO_TEXT, Math.floor(passed / DAY));
}

/** Time since the end of the battle; after a day, its date. */
const endText = ({ battleEndTime }: CrusadeInfo): string =>
  CharData.time - battleEndTime < DAY ? timeSince(battleEndTime) : TimeUtil.getDateTimeStr(battleEndTime, TimeUtil.ymd);

/** The legion's crusades (planned attacks on cities that members can join), and details of the selected one. */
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

  private get current(): CrusadeInfo | undefined {
    return this.crusades.find(({ crusadeCityUid }) => crusadeCityUid === this.chosenUid);
  }

  /** Details of the selected crusade; null while only those of another one have been received. */
  private get detail(): CrusadeDetail | null {
    const { m_msgTFInfo } = LegionData.inst;
    return m_msgTFInfo?.crusadeCityInfos?.crusadeCityUid === this.chosenUid ? m_msgTFInfo : null;
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const { inst } = LegionData;
    inst.isTFShowRedDot = false;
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

  private firstCrusade(crusades: readonly CrusadeInfo[]): number {
    return (crusades.find(({ cityId }) => cityId === this.wantedCity) ?? crusades[0])?.crusadeCityUid ?? 0;
  }

  private choose(uid: number): void {
    this.chosenUid = uid;
    this.updateWithDetails();
  }

  /** Selects a crusade that the player has just created. */
  private crusadesChanged(): void {
    const isNew = (uid: number) => !this.crusades.some(({ crusadeCityUid }) => crusadeCityUid === uid);
    const ownCrusade = LegionData.inst.m_aryTF?.find(
      ({ crusadeCityUid, playerName }) => playerName === CharData.charName && isNew(crusadeCityUid),
    );
    if (this.current && ownCrusade) this.chosenUid = ownCrusade.crusadeCityUid;
    this.updateWithDetails();
  }

  private updateWithDetails(): void {
    this.update();
    if (this.current) LegionLogic.sendFactionCrusadeCityGetResponseCrusadeDetailedInfo(this.chosenUid);
  }

  private update(): void {
    const { view } = this;
    const { inst } = LegionData;
    const crusadesLeft = LegionData.getTFSurplusCreateValue();
    view.setPage('c_release', inst.factionJudge('Crusade'));
    view.getChild('btn_build').getChild('text_desc').text = text(
      LEFT_TODAY_TEXT,
      ComFunConfig.frameColor(
        String(crusadesLeft),
        crusadesLeft > 0 ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor,
      ),
    );
    this.crusades = (inst.m_aryTF ?? []).slice(0, numberSetting(Setting.CRUSADES_SHOWN));
    if (!this.current && this.crusades.length) {
      this.choose(this.firstCrusade(this.crusades));
      return;
    }
    this.drawList();
    const { current } = this;
    if (!current) {
      view.setPage('c_state', 2);
      fillCrusadeRewards(view.getChild('lst_rewards'), TemplateReader.getGameConfig(PREVIEW_SETTING));
      return;
    }
    LegionLogic.setViewTFState(current.crusadeCityUid);
    const stage = stageOf(current);
    const row = cityRow(current.cityId);
    view.setPage('c_state', current.battleEndTime ? 1 : 0);
    view.setPage('c_together', stage === Stage.FIGHTING && inst.factionJudge('Crusade'));
    view.setPage('c_leader', stage === Stage.PLANNED && current.responseStatus !== 1);
    const isClaimable =
      stage === Stage.WON &&
      CharData.time < LegionData.getTFMaxEndTime(current.startTime) &&
      LegionData.getTfAwardState(CityData.inst.getCityInfo(current.cityId)) === 1;
    view.setPage('c_rewards', isClaimable);
    view.getChild('text_title').text = text(Text.CRUSADE_AGAINST, row?.name);
    const level = CityData.inst.getCityInfo(current.cityId)?.m_cityLevel ?? 0;
    view.getChild('text_city').text = text(CITY_LEVEL_TEXT, level);
    view.getChild('text_num').text = text(Text.GARRISON, row?.defNum);
    view.getChild('text_power').text = text(POWER_TEXT, ComFunConfig.frameValue2(row?.power_show ?? 0));
    showCrusadeRewards(view.getChild('lst_rewards1'), view.getChild('lst_rewards2'), current.cityId);
    const { detail } = this;
    const log = stage === Stage.PLANNED ? detail?.responseCrusadeInfo : detail?.crusadeCityBattleInfo;
    view.getChild('list_log').numItems = log?.length ?? 0;
    view.getChild('lst_rank').numItems = detail?.crusadeCityBattleResultInfo.length ?? 0;
    this.timeUpdate();
  }

  private drawList(): void {
    const list = this.view.getChild('list_item');
    list.numItems = this.crusades.length;
    list.selectedIndex = this.crusades.findIndex(({ crusadeCityUid }) => crusadeCityUid === this.chosenUid);
  }

  private timeUpdate(): void {
    const { current, view } = this;
    if (!current) return;
    this.drawList();
    const { startTime, cityId, callCollTime } = current;
    const secondsToStart = startTime - CharData.time;
    const day = TimeUtil.getDateTimeStr(startTime, TimeUtil.ymd).trim();
    const date = text(Text.CRUSADE_DATE, day, cityRow(cityId)?.name);
    view.getChild('text_desc').text =
      date + (secondsToStart >= 0 ? `,${text(STARTS_IN_TEXT, ComFunConfig.frameTime(secondsToStart))}` : '');
    const pause = LegionData.getTFCallCD(callCollTime);
    view.getChild('btn_add2').title = pause ? text(CALL_IN_TEXT, ComFunConfig.frameTimeFM(pause)) : text(CALL_TEXT);
  }

  private onRenderItem(index: number, item: UiButton<'Legion/win_CrusadeMain3.list_item_item'>): void {
    const crusade = this.crusades[index];
    const { time } = CharData;
    const timeUntil = (until: number) => ComFunConfig.frameTime(Math.max(0, until - time));
    item.name = `crusade_${crusade.cityId}`;
    item.setPage('c_state', stageOf(crusade));
    item.getChild('text_title').text = text(Text.CRUSADE_AGAINST, cityRow(crusade.cityId)?.name);
    item.getChild('text_begin_time').text = text(STARTS_IN_TEXT, timeUntil(crusade.startTime)).trim();
    item.getChild('text_person_num').text = text(JOINED_TEXT, crusade.responseNum);
    item.getChild('text_end_time').text = text(ENDS_IN_TEXT, timeUntil(LegionData.getTFMaxEndTime(crusade.startTime)));
    item.getChild('text_result_time').text = crusade.battleEndTime ? endText(crusade) : '';
    item.offAll(this);
    item.onClick(this, this.choose, [crusade.crusadeCityUid]);
  }

  private drawLog(index: number, item: UiOf<'Legion/win_CrusadeMain3.list_log_item'>): void {
    const { detail, current } = this;
    if (!detail || !current) return;
    if (stageOf(current) === Stage.PLANNED) {
      const { playerName, responseTime } = detail.responseCrusadeInfo[index];
      const isOwn = current.playerName === CharData.charName;
      item.getChild('text_desc').text = isOwn
        ? text(JOINS_YOU_TEXT, playerName)
        : text(ANSWERS_TEXT, playerName, current.playerName);
      item.getChild('text_time').text = timeSince(responseTime);
      return;
    }
    const { languageId, playerName, armyName, armyNum, battleTime } = detail.crusadeCityBattleInfo[index];
    const values = languageId === Text.CRUSADE_BEATEN ? [playerName, armyName, armyNum] : [playerName, armyNum];
    item.getChild('text_desc').text = LOG_TEXTS.includes(languageId) ? text(languageId as TextId, ...values) : '';
    item.getChild('text_time').text = timeSince(battleTime);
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
