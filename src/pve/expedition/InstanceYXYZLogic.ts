import { Text } from '../../core/texts';
import { BattleType } from '../../core/BattleType';
import { DELAY_SEND_MSG } from '../../core/DELAY_SEND_MSG';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { splitList } from '../../core/splitList';
import { BagData } from '../../items/BagData';
import { Proto, type Reply } from '../../proto/Proto';
import { showRewards } from '../../ui/widgets/showRewards';
import { setUpFight } from '../instanceFight';
import { ModeState } from '../ModeState';
import { InstanceYXYZData } from './InstanceYXYZData';

const { API } = Proto;

/**
 * The expedition of valour: twelve battles (stages) in a row, with chests after some of them. Heroes keep their wounds
 * from battle to battle. A reset begins a new expedition. Once in each, the player can sweep stages that he has passed
 * before: he gets their rewards without a battle.
 *
 * `fight` opens the team window for the next battle. After it, and after a reset or a sweep, the server sends the whole
 * state (`recvYXYZInfo`).
 */
export class InstanceYXYZLogic {
  static data = new InstanceYXYZData();

  private static readonly state = new ModeState({
    functionId: FunctionManageIdx.INSTANCE_YXYZ,
    delay: DELAY_SEND_MSG.Instance_YXYZ,
    daily: true,
    request: () => Requests.send(API.ProtoCampaign_CampaignHeroExpeditionInfoReq),
  });

  static receiveLogin(): void {
    InstanceYXYZLogic.state.receiveLogin();
  }

  static clearData(): void {
    InstanceYXYZLogic.state.clearData();
    InstanceYXYZLogic.data = new InstanceYXYZData();
  }

  static sendInitMsg(): void {
    InstanceYXYZLogic.state.requestPending();
  }

  static sendYXYZInfo(): void {
    InstanceYXYZLogic.state.request();
  }

  static recvYXYZInfo(reply: Reply<'ProtoCampaign_CampaignHeroExpeditionInfoReq'>): void {
    InstanceYXYZLogic.data.init(reply);
    GameEventManager.event(GameEventType.INSTANCE_YXYZ_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  /** Opens the team window for the next stage, with the health that the player's heroes have left. */
  static fight(): void {
    const { data } = InstanceYXYZLogic;
    if (data.isAllPass) return;
    setUpFight({
      type: BattleType.COMBAT_TYPE_FB_YXYZ,
      instId: data.curPro,
      power: num(data.curInfo!.power),
      heroes: data.initHeroHp(),
    });
  }

  static sendReset(): void {
    Requests.send(API.ProtoCampaign_CampaignExpeditionResetReq, {}, { once: true });
  }

  static sendCampaignExpeditionPassRewardReq(passId: number): void {
    Requests.send(API.ProtoCampaign_CampaignExpeditionPassRewardReq, { passId }, { once: passId });
  }

  /** Shows the rewards of the chests that the player has just opened. `reward` lists their stages, counted from 1. */
  static recvCampaignExpeditionPassRewardResp({
    reward: newStages,
  }: Reply<'ProtoCampaign_CampaignExpeditionPassRewardReq'>): void {
    const { boxRewards: chests, rewards: openedChests } = InstanceYXYZLogic.data;
    const rewards = splitList(newStages).flatMap((stage) => {
      const chest = chests.get(Number(stage));
      if (!chest) return [];
      const stageIndex = Number(stage) - 1;
      openedChests.add(stageIndex);
      return [chest.rewards];
    });
    // The war council hides the map of the expedition, and shows the rewards of its sweeps itself.
    const isCouncilOpen = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.FB_INTERIOR);
    if (isCouncilOpen) return;
    const mergedRewards = BagData.ClearUpItemArray(rewards);
    showRewards(mergedRewards);
    GameEventManager.event(GameEventType.INSTANCE_YXYZ_UPDATE);
  }

  static sendExpeditionSweepAwayReq(): void {
    Requests.send(API.ProtoCampaign_CampaignExpeditionSweepAwayReq, {}, { once: true });
  }

  /** Shows the rewards of each stage that was swept (passed without a battle). */
  static recvExpeditionSweepAway({ reward }: Reply<'ProtoCampaign_CampaignExpeditionSweepAwayReq'>): void {
    InstanceYXYZLogic.sendYXYZInfo();
    openPanel(PanelManageIdx.COMMON_OBTAIN_SWAP, {
      textID: Text.STAGE_OF_SWEEP,
      data: reward.map(({ passId, dropStr }) => ({ idx: passId, rewardStr: dropStr, tisp: '', topRightPrompt: '' })),
    });
  }
}
