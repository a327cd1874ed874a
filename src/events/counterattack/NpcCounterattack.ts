import { HideAllActivityNotice } from '../../activity/openingNotices';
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
import { NpcCounterattackLogic } from '../NpcCounterattackLogic';
import { LogItem } from './LogItem';
import { toThreatenedCity } from './toThreatenedCity';
import { CityData } from '../../worldmap/CityData';
import { cityToConquer, nextTarget } from './citiesToHelp';

// In the counterattack, armies of computer players attack the cities of the legions in several rounds. This window
// shows how far it has come, what all players together have achieved, and who has earned gold by defending the cities.
// A button leads the player to a city where he can help (`onClickJump`).
//
// `update` shows the current stage whenever the server has sent new data, and `timeUpdate` the countdowns every second.
// Both close the window when the event has ended.

const KILLS_TEXT = 108388;
const GOLD_TEXT = 108389;
const CITIES_NEEDED_TEXT = 108392;
const INVENTED_DEFENDERS_SETTING = 100168;
/** Seconds before the first round from which the button to the battle is shown. */
const SECONDS_BUTTON_IS_EARLY = 3600;

/** Stages of the counterattack. The values are those of the UI controller `c_state`. */
enum Stage {
  /** The attacks begin only when the legions hold enough cities. */
  TOO_FEW_CITIES,
  AHEAD,
  RUNS,
  OVER,
}

/** Numbers of the caption pictures "act_monster_text…", by state. */
const CAPTIONS_OF_STAGE: Record<Stage, [first: number, second?: number]> = {
  [Stage.TOO_FEW_CITIES]: [101],
  [Stage.AHEAD]: [102, 201],
  [Stage.RUNS]: [102, 202],
  [Stage.OVER]: [103],
};

/** Window of the counterattack. */
export class NpcCounterattack extends QF_Window<'MonsterAtk/Counterattack'> {
  private defenders: LogItem[] = [];

  constructor() {
    super('MonsterAtk/Counterattack');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getActivityOpenBg('act_monster_atk_bg');
    this.writeText('text_city', CITIES_NEEDED_TEXT, numberSetting(Setting.COUNTERATTACK_CITIES));
    const list = view.getChild('lst_message');
    list.setVirtualAndLoop();
    list.setRenderer(this, this.onRenderLogItem);
    view.getChild('btn_jump').onClick(this, this.onClickJump);
    fillRewards(view.getChild('lst_rewards_show'), TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_28, 1));
  }

  /** Shows the current stage of the counterattack. Doesn't open after its end. */
  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    if (!NpcCounterattackLogic.inst.isStart()) {
      this.endEvent();
      return false;
    }
    this.listDefenders([]);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);
    GameEventManager.on(GameEventType.NPC_COUNTERATTACK_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.CITY_WAR_GET_MIN_NUM, this, this.leadToCity);
    GameEventManager.onMsg(Proto.API.ProtoCityWar_CityWarAtkNpcRankReq, this, this.eventCityWarAtkNpcRank);
    this.update();
    return true;
  }

  /** Shows the stage of the counterattack, and what all players together have achieved against it. */
  update(): void {
    if (this.closeIfEnded()) return;
    const { view } = this;
    const { m_sResource: achievements } = NpcCounterattackLogic.inst;
    const heldCities = NpcCounterattackLogic.getHeldCityNum();
    const stage = this.stageAt(heldCities);
    const [firstCaption, secondCaption] = CAPTIONS_OF_STAGE[stage];
    view.setPage('c_state', stage);
    view.getChild('lod_text').url = caption(firstCaption);
    view.getChild('lod_text2').url = caption(secondCaption);
    view.getChild('btn_jump').visible = this.hasBattleButton(stage);

    if (stage === Stage.OVER)
      this.listDefenders(
        achievements.aryItem.map(({ name, totalGold }) =>
          Object.assign(new LogItem(), { playerName: name, goldNum: totalGold }),
        ),
      );
    if (stage === Stage.RUNS) {
      CityWarLogic.cityWarAtkNpcRankReq();
      // Shows the ranking that the client already has until the reply arrives.
      this.eventCityWarAtkNpcRank();
    }

    this.writeText('text_city2', Text.CITIES_HELD, heldCities);
    this.writeText('text_kill', KILLS_TEXT, achievements.killNum);
    this.writeText('text_gold', GOLD_TEXT, achievements.totalGold);
    this.timeUpdate();
  }

  /** The stage of the counterattack while the legions hold this number of cities. */
  private stageAt(heldCities: number): Stage {
    const { isEnd, curRound, startTime } = NpcCounterattackLogic.inst.m_sInfo;
    if (isEnd) return Stage.OVER;
    if (heldCities < numberSetting(Setting.COUNTERATTACK_CITIES)) return Stage.TOO_FEW_CITIES;
    const isBeforeFirstRound = curRound === 1 && startTime > CharData.time;
    return isBeforeFirstRound ? Stage.AHEAD : Stage.RUNS;
  }

  /** Before the first round, the button appears an hour early, so that players can prepare the defence. */
  private hasBattleButton(stage: Stage): boolean {
    if (stage === Stage.OVER) return false;
    const { startTime } = NpcCounterattackLogic.inst.m_sInfo;
    return stage !== Stage.AHEAD || startTime - CharData.time < SECONDS_BUTTON_IS_EARLY;
  }

  /** Updates the countdowns and moves the list of defenders on by a row. Called every second. */
  timeUpdate(): void {
    if (this.closeIfEnded()) return;
    const { m_sInfo: info } = NpcCounterattackLogic.inst;
    // After the last round, the results can be seen until `endTime`.
    const timeLeft = countdownTo(info.isEnd ? info.endTime : info.startTime);
    this.view.getChild('text_time').text = timeLeft;
    // '' if no further round comes.
    const timeToNextRound = countdownTo(info.getNextRoundTime());
    this.view.getChild('text_num2').text = timeToNextRound
      ? TemplateReader.getLanguageById2(Text.NEXT_ROUND_IN, timeToNextRound)
      : '';
    this.writeText('text_num', Text.ROUND, `${info.getCurRound()}/${info.maxRound}`);
    const isAnimated = true;
    if (this.defenders.length) this.view.getChild('lst_message').scrollPane?.scrollDown(1, isAnimated);
  }

  private closeIfEnded(): boolean {
    const hasEnded = !NpcCounterattackLogic.inst.isStart();
    if (hasEnded) {
      this.endEvent();
      this.closeWithPopups();
    }
    return hasEnded;
  }

  /** Called when the event has ended: clears its data, and notifies icons and pages. */
  private endEvent(): void {
    GameEventManager.offAllCaller(this);
    NpcCounterattackLogic.inst.endEvent();
    GameEventManager.event(GameEventType.NPC_COUNTERATTACK_UPDATE);
  }

  private writeText(
    name: 'text_city' | 'text_city2' | 'text_kill' | 'text_gold' | 'text_num',
    id: TextId,
    value: unknown,
  ) {
    this.view.getChild(name).text = TemplateReader.getLanguageById2(id, value);
  }

  // List of defenders and the gold that they have earned

  /**
   * Lists the players who have defeated enemy groups, and the gold that they have earned. A setting can add invented
   * names, which get a random result.
   */
  eventCityWarAtkNpcRank(): void {
    // The list already shows the final results.
    if (this.view.getController('c_state').selectedIndex === Stage.OVER) return;
    const players = CityWarLogic.cityWarRank?.rank ?? [];
    const inventedNames = splitList(TemplateReader.getGameConfig(INVENTED_DEFENDERS_SETTING), ';');
    const invented = inventedNames.map((playerName) => ({ playerName, killNum: 10 + 40 * Math.random() }));
    this.listDefenders([...players, ...invented].map((entry) => new LogItem().init(entry)));
  }

  private listDefenders(log: LogItem[]): void {
    this.defenders = log;
    this.view.getChild('lst_message').numItems = log.length;
  }

  onRenderLogItem(index: number, row: UiOf<'MonsterAtk/Counterattack.lst_message_item'>): void {
    const { playerName, goldNum } = this.defenders[index];
    row.getChild('text_tips').text = TemplateReader.getLanguageById2(Text.EARNED, playerName);
    row.getChild('text_num').text = `x${goldNum}`;
  }

  // Button to the battle

  /** Leads the player to a city where he can help. A player without a legion must join one first. */
  onClickJump(): void {
    // No more pop-ups after the login: the player goes elsewhere.
    ManageBasis.PopPanelLogic.stopPopPanel();
    if (!LegionData.isHaveLegion()) {
      this.closeInterface();
      openPanel(PanelManageIdx.LEGION_JOIN);
      return;
    }
    const hasFirstRoundBegun = NpcCounterattackLogic.inst.m_sInfo.isStart;
    const isCityAttacked = CityData.inst.isNpcAtkStart();
    if (!hasFirstRoundBegun) {
      const city = cityToConquer();
      if (city) this.leadToCity(city);
      // The server finds the attacked city with the fewest defenders. Its reply calls `leadToCity`.
    } else if (isCityAttacked) CityWarLogic.sendCityWarGetMinNumReq();
    else this.leadToCity(nextTarget());
  }

  /** Shows the city that needs help, and closes this window. `city` is 0 if there is none. */
  leadToCity(city: number): void {
    if (toThreatenedCity(city)) this.closeInterface();
  }

  override onHide(): void {
    super.onHide();
    HideAllActivityNotice();
  }
}

/** Time until `end`, or an empty text if it has passed. */
function countdownTo(end: number): string {
  const secondsLeft = Math.ceil(end - CharData.time);
  return secondsLeft > 0 ? ComFunConfig.frameTime(secondsLeft) : '';
}

const caption = (number?: number) => (number ? `ui://MonsterAtk/act_monster_text${number}` : '');
