import { ActivityLogic } from '../../activity/ActivityLogic';
import { CityWarLogic } from '../../citywar/CityWarLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { CityData } from '../../worldmap/CityData';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { NpcCounterattackLogic } from '../NpcCounterattackLogic';
import { LogItem } from './LogItem';
import { toThreatenedCity } from './toThreatenedCity';

const KILLS_TEXT = 108388;
const GOLD_TEXT = 108389;
const NEEDED_TEXT = 108392;
const OTHER_NAMES_SETTING = 100168;
/** Seconds before the first round from which the button to the battle is shown. */
const SECONDS_BUTTON_IS_EARLY = 3600;

enum State {
  TOO_FEW_CITIES,
  AHEAD,
  RUNS,
  OVER,
}

/** Numbers of the caption pictures "act_monster_text…", by state. */
const CAPTIONS: Record<State, [first: number, second?: number]> = {
  [State.TOO_FEW_CITIES]: [101],
  [State.AHEAD]: [102, 201],
  [State.RUNS]: [102, 202],
  [State.OVER]: [103],
};

const caption = (number?: number) => (number ? `ui://MonsterAtk/act_monster_text${number}` : '');

/**
 * Window of the counterattack (computer players attack the cities): its progress, its rewards, and the button to the
 * battle.
 */
export class NpcCounterattack extends QF_Window<'MonsterAtk/Counterattack'> {
  private log: LogItem[] = [];

  constructor() {
    super('MonsterAtk/Counterattack');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getActivityOpenBg('act_monster_atk_bg');
    this.write('text_city', NEEDED_TEXT, numberSetting(Setting.COUNTERATTACK_CITIES));
    const list = view.getChild('lst_message');
    list.setVirtualAndLoop();
    list.setRenderer(this, this.onRenderLogItem);
    view.getChild('btn_jump').onClick(this, this.onClickJump);
    fillRewards(view.getChild('lst_rewards_show'), TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_28, 1));
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    if (this.isOver()) return false;
    this.showLog([]);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);
    GameEventManager.on(GameEventType.NPC_COUNTERATTACK_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.CITY_WAR_GET_MIN_NUM, this, this.eventCityWarGetMinNum);
    GameEventManager.onMsg(Proto.API.ProtoCityWar_CityWarAtkNpcRankReq, this, this.eventCityWarAtkNpcRank);
    this.update();
    return true;
  }

  override onHide(): void {
    super.onHide();
    ActivityLogic.inst.HideAllActivityNotice();
  }

  private write(name: 'text_city' | 'text_city2' | 'text_kill' | 'text_gold' | 'text_num', id: TextId, value: unknown) {
    this.view.getChild(name).text = TemplateReader.getLanguageById2(id, value);
  }

  update(): void {
    if (this.isOver()) {
      this.closeWithPopups();
      return;
    }
    const { m_sInfo: info, m_sResource: result } = NpcCounterattackLogic.inst;
    const { view } = this;
    const cities = NpcCounterattackLogic.getHeldCityNum();
    const state = this.stateOf(cities);
    const [first, second] = CAPTIONS[state];
    view.setPage('c_state', state);
    view.getChild('lod_text').url = caption(first);
    view.getChild('lod_text2').url = caption(second);
    view.getChild('btn_jump').visible =
      state !== State.OVER && (state !== State.AHEAD || info.startTime - CharData.time < SECONDS_BUTTON_IS_EARLY);
    if (state === State.OVER)
      this.showLog(
        result.aryItem.map(({ name, totalGold }) =>
          Object.assign(new LogItem(), { playerName: name, goldNum: totalGold }),
        ),
      );
    if (state === State.RUNS) {
      CityWarLogic.cityWarAtkNpcRankReq();
      this.eventCityWarAtkNpcRank();
    }
    this.write('text_city2', Text.CITIES_HELD, cities);
    this.write('text_kill', KILLS_TEXT, result.killNum);
    this.write('text_gold', GOLD_TEXT, result.totalGold);
    this.timeUpdate();
  }

  private stateOf(cities: number): State {
    const { isEnd, curRound, startTime } = NpcCounterattackLogic.inst.m_sInfo;
    if (isEnd) return State.OVER;
    if (cities < numberSetting(Setting.COUNTERATTACK_CITIES)) return State.TOO_FEW_CITIES;
    return curRound === 1 && startTime > CharData.time ? State.AHEAD : State.RUNS;
  }

  /** Returns true if the event has ended. Then its data is cleared, and icons and pages are notified. */
  private isOver(): boolean {
    if (NpcCounterattackLogic.inst.isStart()) return false;
    GameEventManager.offAllCaller(this);
    NpcCounterattackLogic.inst.endEvent();
    GameEventManager.event(GameEventType.NPC_COUNTERATTACK_UPDATE);
    return true;
  }

  timeUpdate(): void {
    if (this.isOver()) {
      this.closeWithPopups();
      return;
    }
    const { view } = this;
    const { m_sInfo: info } = NpcCounterattackLogic.inst;
    const now = CharData.time;
    const until = (time: number) => ComFunConfig.frameTime(Math.ceil(time - now));
    const ahead = info.isEnd ? info.endTime : info.startTime;
    view.getChild('text_time').text = ahead > now ? until(ahead) : '';
    const next = info.getNextRoundTime();
    view.getChild('text_num2').text =
      next > now ? TemplateReader.getLanguageById2(Text.NEXT_ROUND_IN, until(next)) : '';
    this.write('text_num', Text.ROUND, `${info.getCurRound()}/${info.maxRound}`);
    if (this.log.length) view.getChild('lst_message').scrollPane?.scrollDown(1, true);
  }

  // List of defenders and the gold that they have earned

  eventCityWarAtkNpcRank(): void {
    if (this.view.getController('c_state').selectedIndex === State.OVER) return;
    const others = splitList(TemplateReader.getGameConfig(OTHER_NAMES_SETTING), ';');
    this.showLog(
      [
        ...(CityWarLogic.cityWarRank?.rank ?? []),
        ...others.map((playerName) => ({ playerName, killNum: 10 + 40 * Math.random() })),
      ].map((entry) => new LogItem().init(entry)),
    );
  }

  private showLog(log: LogItem[]): void {
    this.log = log;
    this.view.getChild('lst_message').numItems = log.length;
  }

  onRenderLogItem(index: number, row: UiOf<'MonsterAtk/Counterattack.lst_message_item'>): void {
    const { playerName, goldNum } = this.log[index];
    row.getChild('text_tips').text = TemplateReader.getLanguageById2(Text.EARNED, playerName);
    row.getChild('text_num').text = `x${goldNum}`;
  }

  // Button to the battle

  onClickJump(): void {
    ManageBasis.PopPanelLogic.stopPopPanel();
    if (!LegionData.isHaveLegion()) {
      this.closeInterface();
      openPanel(PanelManageIdx.LEGION_JOIN);
      return;
    }
    if (NpcCounterattackLogic.inst.m_sInfo.isStart) {
      if (CityData.inst.isNpcAtkStart()) {
        CityWarLogic.sendCityWarGetMinNumReq();
        return;
      }
      const goals = CityData.getNpcAtkCityList(true);
      this.eventCityWarGetMinNum(goals[Math.floor(Math.random() * (goals.length - 1))] ?? 0);
      return;
    }
    const { CITY_TYPE_3, CITY_TYPE_4 } = CityData;
    const taken = [...CityData.inst.m_mapCity.values()].find(
      (city) => city.isNpcCity() && ![CITY_TYPE_3, CITY_TYPE_4].includes(city.m_temCity?.cityType ?? 0),
    );
    if (!taken) return;
    const isReached = WorldMapData.getCityIsClearance(taken.m_nCityID);
    this.eventCityWarGetMinNum(isReached ? taken.m_nCityID : WorldMapData.getMaxCityClearanceId());
  }

  eventCityWarGetMinNum(city: number): void {
    if (toThreatenedCity(city)) this.closeInterface();
  }
}
