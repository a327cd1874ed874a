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
import { kingsLegion } from '../PalaceData';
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
const HELD_CITY_PAGE = 2;
const FREE_CITY_PAGE = 3;

const ratioOf = ({ ratio }: Mission) => ratio || 1;

/** The daily missions of all legions. The king can double the rewards of some. */
export class PalacePrivilege extends QF_Dialog<'Palace/Privilege'> {
  private readonly panelOpener = new OpenOnReply(P.PALACE_PRIVILEGE);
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

  private UpData(): void {
    const { view } = this;
    view.setPage('c_type', kingsLegion()?.leaderUid === CharData.playerUid ? 0 : 1);
    const list = view.getChild('list_task');
    const { missions } = this;
    list.numItems = missions.length;
    const selectedMission =
      missions.find(({ id }) => id === this.chosenId) ??
      missions.find((mission) => ratioOf(mission) === 1) ??
      missions[0];
    list.selectedIndex = missions.indexOf(selectedMission);
    this.chosenId = selectedMission?.id ?? 0;
    this.TaskClick();
  }

  private drawMission(index: number, item: UiOf<'Palace/Privilege.list_task_item'>): void {
    const mission = this.missions[index];
    const { missionName, cityIds, reward, prestige } = mission;
    item.name = `mission_${mission.id}`;
    item.setPage('c_player', this.view.getController('c_type').selectedIndex);
    item.setPage('c_lv', ratioOf(mission) > 1);
    item.getChild('text_name').text = missionName;
    item.getChild('text_double').text = TemplateReader.getLanguageById2(Text.TIMES_SO_MANY, ratioOf(mission));
    item.getChild('text_prestige').text = TemplateReader.getLanguageById2(Text.PRESTIGE_GAINED, prestige);
    const cities = item.getChild('list_task');
    cities.itemRenderer = (at: number, row: UiOf<'Palace/mission_city'>) => this.drawCity(cityIds[at], row);
    cities.numItems = cityIds.length;
    const rewards = splitList(reward.split('|')[1]);
    const list = item.getChild('list_reward');
    list.itemRenderer = (at: number, slot: UiComponent) => {
      const isGold = Number(rewards[at].split(':')[1]) === GameDataConfig.RESOURCE_ID_GOLD;
      ComSlot.setComSlot(slot, rewards[at]).showPerfect(isGold).setOnClickWithRow();
    };
    list.numItems = rewards.length;
  }

  private drawCity(entry: string, row: UiOf<'Palace/mission_city'>): void {
    const [id, state] = entry.split('_').map(Number);
    const owner = CityData.inst.getCityInfo(id)?.m_nLegionID ?? 0;
    row.getChild('text_num').text = String(id);
    const name = cityName(id);
    row.getChild('text_task').text = TemplateReader.getLanguageById2(TAKE_TEXT, name);
    const tag = LegionData.getLegionSimpleInfo(owner)?.strIconName;
    row.getChild('text_legionname').text = tag ? `[${tag}]` : '';
    row.setPage('c_finish', LegionData.inst.legionID ? state : owner > 1 ? HELD_CITY_PAGE : FREE_CITY_PAGE);
    row.getChild('btn_go').offAll(this);
    row.getChild('btn_go').onClick(this, () => this.goTo(id));
  }

  private goTo(cityId: number): void {
    const isCleared = WorldMapData.getCityIsClearance(cityId);
    if (!isCleared && !WorldMapData.getIsCityClearance()) {
      const memo = TemplateReader.getLanguageById(Text.GAIN_EXPERIENCE);
      openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_EXP, memo });
      return;
    }
    const target = isCleared ? cityId : WorldMapData.getMaxCityId();
    ManageBasis.SceneManage.changeScene(
      SceneType.WMAP,
      false,
      Callback.of(null, () => ManageBasis.WorldMap.MapMoveToCity(target, true, false, true)),
    );
  }

  private TaskClick(): void {
    const { view, chosen } = this;
    const doublingsLeft = numberSetting(Setting.DOUBLED_MISSIONS) - LegionData.inst.m_nDoubleRewardTimes;
    const button = view.getChild('btn_double');
    button.enabled = !!chosen && ratioOf(chosen) === 1 && doublingsLeft > 0;
    button.title = TemplateReader.getLanguageById(doublingsLeft > 0 ? DOUBLE_TEXT : USED_UP_TEXT);
    view.getChild('text_num').text = TemplateReader.getLanguageById2(Text.USES_LEFT, Math.max(0, doublingsLeft));
  }

  private showTime(): void {
    const [first] = this.missions;
    if (!first) return;
    const now = CharData.time;
    const isSettled = first.settlementTime < now;
    this.view.setPage('c_state', isSettled);
    const timeUntil = (end: number) => ComFunConfig.frameTime(Math.max(0, end - now));
    if (!isSettled) {
      this.view.getChild('text_time').text = TemplateReader.getLanguageById2(
        Text.MISSIONS_END_IN,
        timeUntil(first.settlementTime),
      );
      return;
    }
    this.view.getChild('text_nexttime').text = TemplateReader.getLanguageById2(NEXT_TEXT, timeUntil(first.refreshTime));
    if (first.refreshTime >= now || now - this.requestedAt < SECONDS_BETWEEN_REQUESTS) return;
    this.requestedAt = now;
    LegionLogic.sendGetPublicMission();
  }
}
