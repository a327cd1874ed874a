import { Setting } from '../../core/settings';
import { askWhenDue } from '../../core/askWhenDue';
import { BattleType } from '../../core/BattleType';
import { DELAY_SEND_MSG } from '../../core/DELAY_SEND_MSG';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { Requests } from '../../core/Requests';
import { splitList } from '../../core/splitList';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import type { EnemyRow } from './breakingRules';
import { setUpFight } from '../instanceFight';
import { ModeState } from '../ModeState';
import { InstanceBZLLData, type BattleResult } from './InstanceBZLLData';

const { API } = Proto;
const RED_DOT_SWEEPS_SETTING = 909007;

/**
 * The mode "breaking the ranks": each layer has some guards and their commander. The player beats the guards one by
 * one, each with other heroes; then he can fight the commander, and a victory over him opens the next layer.
 *
 * `fight` opens the team window. The result of the battle arrives in `recvBZLLChallenge` and waits in `data` until the
 * window of the mode returns and shows it. `tick` requests the next sweep (rewards without a battle) when its time has
 * come.
 */
export class InstanceBZLLLogic {
  static data = new InstanceBZLLData();

  private static readonly state = new ModeState({
    functionId: FunctionManageIdx.INSTANCE_BZLL,
    delay: DELAY_SEND_MSG.INSTANCE_BZLL,
    // On a new day the player gets back his resets and his fights against commanders.
    daily: true,
    request: () => Requests.send(API.ProtoCampaign_CampaignArmyCopyInfoReq),
  });

  static receiveLogin(): void {
    InstanceBZLLLogic.state.receiveLogin();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, InstanceBZLLLogic, InstanceBZLLLogic.tick);
  }

  static clearData(): void {
    InstanceBZLLLogic.state.clearData();
    GameEventManager.offAllCaller(InstanceBZLLLogic);
    InstanceBZLLLogic.data = new InstanceBZLLData();
  }

  static sendInitMsg(): void {
    InstanceBZLLLogic.state.requestPending();
  }

  /** Seconds until the player gets the next sweep (rewards without a battle); null if he has the maximum. */
  static get untilSweep(): number | null {
    const { surplusMopUpCount, nextTime } = InstanceBZLLLogic.data;
    if (!nextTime || surplusMopUpCount >= numberSetting(Setting.MOST_RANK_SWEEPS)) return null;
    return Math.max(0, Math.ceil(nextTime - CharData.time));
  }

  private static tick(): void {
    if (InstanceBZLLLogic.untilSweep === 0 && FunctionManage.inst.IsOpen(FunctionManageIdx.INSTANCE_BZLL))
      askWhenDue(API.ProtoCampaign_CampaignArmyTimeCheckReq, InstanceBZLLLogic.sendInstanceBZLLGetTimes);
  }

  static sendInstanceBZLLGetTimes(): boolean {
    return Requests.send(API.ProtoCampaign_CampaignArmyTimeCheckReq);
  }

  static recvInstanceBZLLGetInfo(reply: Reply<'ProtoCampaign_CampaignArmyCopyInfoReq'>): void {
    InstanceBZLLLogic.data.init(reply);
    GameEventManager.event(GameEventType.INSTANCE_BZLL_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  static recvInstanceBZLLGetTimes(reply: Reply<'ProtoCampaign_CampaignArmyTimeCheckReq'>): void {
    InstanceBZLLLogic.data.setSweeps(reply.surplusMopUpCount, reply.seconds);
    GameEventManager.event(GameEventType.INSTANCE_BZLL_RECOVERTIMES);
    GameEventManager.event(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  static sendInstanceBZLLMopup(): void {
    Requests.send(API.ProtoCampaign_CampaignArmyCopyMopUpReq, {}, { once: true });
  }

  static recvInstanceBZLLMopup(reply: Reply<'ProtoCampaign_CampaignArmyCopyMopUpReq'>): void {
    InstanceBZLLLogic.data.setSweeps(reply.surplusCount, reply.seconds);
    GameEventManager.event(GameEventType.INSTANCE_BZLL_MOPUP, [splitList(reply.mopUpReward)]);
    GameEventManager.event(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  static sendInstanceBZLLResetReq(): void {
    Requests.send(API.ProtoCampaign_CampaignArmyResetReq, {}, { once: true });
  }

  /** Opens the team window for a battle. Heroes who have already beaten a guard of this layer cannot be selected. */
  static fight({ id, power_show: power, ban, bantxt: banTip }: EnemyRow): void {
    setUpFight({
      type: BattleType.COMBAT_TYPE_FB_BZLL,
      instId: id,
      power,
      ban,
      banTip,
      heroes: heroCandidates(ban, InstanceBZLLLogic.data.aryUsed),
    });
  }

  static recvBZLLChallenge(result: BattleResult): void {
    InstanceBZLLLogic.data.battleInfo = result;
  }

  static isShowRedDot(): boolean {
    return InstanceBZLLLogic.data.surplusMopUpCount >= numberSetting(RED_DOT_SWEEPS_SETTING);
  }
}
