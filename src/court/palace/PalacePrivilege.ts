import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { CityData } from '../../worldmap/CityData';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { isKing } from '../kingsLegion';
import { OpenOnReply } from './OpenOnReply';
import type { PalaceVisitData } from './records';

type Mission = LegionData['publicMissions'][number];

const { API } = Proto;
const DOUBLE_TEXT = 110009;
const USED_UP_TEXT = 110012;
const NEXT_TEXT = 110013;
const TAKE_TEXT = 601613;
const TIMER_MS = 600;
/** Seconds between two requests for new missions, while the old ones have ended and the new ones have not arrived. */
const SECONDS_BETWEEN_REQUESTS = 10;

/** What a mission shows about a city. The UI controller "c_finish" shows the layout with this number. */
enum CityPage {
  NOT_TAKEN,
  TAKEN,
  /** Players without a legion see which legion owns the city, or that no legion does. */
  OWNER,
  NO_OWNER,
}

/**
 * The daily missions of all legions: a legion must take some cities before the missions end. The king can double the rewards
 * of some missions. The window requests the missions first (`onDisplay`), and opens when they arrive. `UpData` lists them,
 * and `TaskClick` updates the king's button for the selected one. Between the end of the missions and the next ones there is
 * a pause (`showTime`).
 */
export class PalacePrivilege extends QF_Dialog<'Palace/Privilege'> {
  private readonly panelOpener = new OpenOnReply(P.PALACE_PRIVILEGE);
  /** Time at which the window last requested the next missions. */
  private requestedAt = 0;
  /** Id of the selected mission. */
  private chosenId = 0;

  constructor() {
    super('Palace/Privilege');
    const { view } = this;
    const list = view.getChild('list_task');
    list.setRenderer(this, this.drawMission);
    list.on('clickitem', this, () => {
      this.chosenId = this.chosen?.id ?? 0;
      this.TaskClick();
    });
    view.getChild('btn_double').onClick(this, () => {
      const mission = this.chosen;
      if (mission) LegionLogic.sendDoubleReward(mission.id);
    });
  }

  private get missions(): Mission[] {
    return LegionData.inst.publicMissions;
  }

  private get chosen(): Mission | undefined {
    return this.missions[this.view.getChild('list_task').selectedIndex];
  }

  /** Requests the missions first. The reply opens the window again, with `isResp`. */
  override onDisplay(record: PalaceVisitData): boolean {
    if (!record.isResp && !record.isBack()) {
      this.panelOpener.request(API.ProtoFaction_FactionGetPublicMissionReq, () => LegionLogic.sendGetPublicMission());
      return false;
    }
    super.onDisplay(record);
    this.chosenId = 0;
    this.UpData();
    this.showTime();
    timer.loop(TIMER_MS, this, this.showTime);
    for (const code of [
      API.ProtoFaction_FactionGetPublicMissionReq,
      API.ProtoFaction_FactionDoubleRewardReq,
      API.ProtoFaction_FactionGetFactionSimpleInfoReq,
    ])
      GameEventManager.onMsg(code, this, () => this.UpData());
    // A reward was doubled or a city has a new owner: reload the missions.
    GameEventManager.on(E.LEGION_MISSION_DAILY_UPDATE, this, () => LegionLogic.sendGetPublicMission());
    return true;
  }

  /** Lists the missions. Unless the player has selected one, the first mission without doubled rewards is selected. */
  private UpData(): void {
    const { view } = this;
    view.setPage('c_type', !isKing());
    const list = view.getChild('list_task');
    const { missions } = this;
    list.numItems = missions.length;
    const selectedMission =
      missions.find(({ id }) => id === this.chosenId) ??
      missions.find((mission) => rewardFactorOf(mission) === 1) ??
      missions[0];
    list.selectedIndex = missions.indexOf(selectedMission);
    this.chosenId = selectedMission?.id ?? 0;
    // Updates the button that doubles the rewards of the selected mission.
    this.TaskClick();
  }

  /** Shows a mission with the cities that a legion must take for it, and its rewards. */
  private drawMission(index: number, item: UiOf<'Palace/Privilege.list_task_item'>): void {
    const mission = this.missions[index];
    const { missionName, cityIds, prestige } = mission;
    const rewardFactor = rewardFactorOf(mission);
    const { selectedIndex: isNotKing } = this.view.getController('c_type');
    item.name = `mission_${mission.id}`;
    item.setPage('c_player', isNotKing);
    item.setPage('c_lv', rewardFactor > 1);
    item.getChild('text_name').text = missionName;
    item.getChild('text_double').text = TemplateReader.getLanguageById2(Text.TIMES_SO_MANY, rewardFactor);
    item.getChild('text_prestige').text = TemplateReader.getLanguageById2(Text.PRESTIGE_GAINED, prestige);
    const cities = item.getChild('list_task');
    cities.itemRenderer = (position: number, row: UiOf<'Palace/mission_city'>) => this.drawCity(cityIds[position], row);
    cities.numItems = cityIds.length;
    this.drawRewards(mission, item);
  }

  /** Lists what players get if their legion takes all cities of a mission. */
  private drawRewards({ reward }: Mission, item: UiOf<'Palace/Privilege.list_task_item'>): void {
    // `reward` is "rewards for one city|rewards for all cities".
    const [, rewardsForAllCities] = reward.split('|');
    const rewards = splitList(rewardsForAllCities);
    const list = item.getChild('list_reward');
    list.itemRenderer = (at: number, slot: UiComponent) => {
      const isGold = Number(rewards[at].split(':')[1]) === GameDataConfig.RESOURCE_ID_GOLD;
      ComSlot.setComSlot(slot, rewards[at]).showPerfect(isGold).setOnClickWithRow();
    };
    list.numItems = rewards.length;
  }

  /**
   * Shows a city that legions must take for a mission. `entry` is "id_taken"; `taken` is 1 if the player's legion has
   * taken the city, else 0.
   */
  private drawCity(entry: string, row: UiOf<'Palace/mission_city'>): void {
    const [id, taken] = entry.split('_').map(Number);
    const owner = CityData.inst.getCityInfo(id)?.m_nLegionID ?? 0;
    row.getChild('text_num').text = String(id);
    const name = cityName(id);
    row.getChild('text_task').text = TemplateReader.getLanguageById2(TAKE_TEXT, name);
    const tag = LegionData.getLegionSimpleInfo(owner)?.strIconName;
    row.getChild('text_legionname').text = tag ? `[${tag}]` : '';
    row.setPage('c_finish', cityPageOf(taken, owner));
    row.getChild('btn_go').offAll(this);
    row.getChild('btn_go').onClick(this, () => this.goTo(id));
  }

  /**
   * Shows a city on the world map. If the player has not come so far in the campaign, shows the next city that he must
   * win, or where he gains experience if his level is too low for that city.
   */
  private goTo(cityId: number): void {
    const isWonInCampaign = WorldMapData.getCityIsClearance(cityId);
    if (isWonInCampaign) {
      showOnWorldMap(cityId);
      return;
    }
    const nextCity = WorldMapData.getMaxCityId();
    const hasLevelForNextCity = WorldMapData.getIsCityClearance();
    if (hasLevelForNextCity) {
      showOnWorldMap(nextCity);
      return;
    }
    const memo = TemplateReader.getLanguageById(Text.GAIN_EXPERIENCE);
    openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_EXP, memo });
  }

  /** Updates the button with which the king doubles the rewards of the selected mission. */
  private TaskClick(): void {
    const { view, chosen } = this;
    const doublingsLeft = numberSetting(Setting.DOUBLED_MISSIONS) - LegionData.inst.m_nDoubleRewardTimes;
    const button = view.getChild('btn_double');
    button.enabled = !!chosen && rewardFactorOf(chosen) === 1 && doublingsLeft > 0;
    button.title = TemplateReader.getLanguageById(doublingsLeft > 0 ? DOUBLE_TEXT : USED_UP_TEXT);
    view.getChild('text_num').text = TemplateReader.getLanguageById2(Text.USES_LEFT, Math.max(0, doublingsLeft));
  }

  /** Shows how long the missions last, or when the next ones come, and requests the next ones at that time. */
  private showTime(): void {
    // All missions have the same times.
    const [anyMission] = this.missions;
    if (!anyMission) return;
    const { settlementTime: missionsEnd, refreshTime: nextMissionsCome } = anyMission;
    const now = CharData.time;
    const haveEnded = missionsEnd < now;
    this.view.setPage('c_state', haveEnded);
    const timeUntil = (end: number) => ComFunConfig.frameTime(Math.max(0, end - now));
    if (!haveEnded) {
      this.view.getChild('text_time').text = TemplateReader.getLanguageById2(
        Text.MISSIONS_END_IN,
        timeUntil(missionsEnd),
      );
      return;
    }
    this.view.getChild('text_nexttime').text = TemplateReader.getLanguageById2(NEXT_TEXT, timeUntil(nextMissionsCome));

    const hasJustRequested = now - this.requestedAt < SECONDS_BETWEEN_REQUESTS;
    if (nextMissionsCome >= now || hasJustRequested) return;
    this.requestedAt = now;
    LegionLogic.sendGetPublicMission();
  }
}

function cityPageOf(taken: CityPage.TAKEN | CityPage.NOT_TAKEN, owner: number): CityPage {
  const hasLegion = !!LegionData.inst.legionID;
  if (hasLegion) return taken;
  const isOwnedByPlayers = owner > SysGameConfig.NPC_LEGION_UID;
  return isOwnedByPlayers ? CityPage.OWNER : CityPage.NO_OWNER;
}

const rewardFactorOf = ({ ratio }: Mission) => ratio || 1;

/** Opens the world map at a city, with the city's menu. */
function showOnWorldMap(cityId: number): void {
  const opensMenu = true;
  const isAnimated = false;
  const closesWindows = true;
  ManageBasis.SceneManage.changeScene(
    SceneType.WMAP,
    false,
    Callback.of(null, () => ManageBasis.WorldMap.MapMoveToCity(cityId, opensMenu, isAnimated, closesWindows)),
  );
}
