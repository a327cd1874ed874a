import { GameEventManager } from '../../core/GameEventManager';
import { MessageBoxID } from '../../core/MessageBoxID';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { Requests } from '../../core/Requests';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { copyOf } from '../../proto/codec';
import { Proto, type Reply } from '../../proto/Proto';
import { showRewards } from '../../ui/widgets/showRewards';
import { InstanceGWLRLogic } from './InstanceGWLRLogic';

// Daily reward of the monster hunt. Its rate can be raised for gold before the player claims it.

const { API } = Proto;

/** Data for the window with the daily reward. The stars for hunted monsters choose the row with its amounts. */
export function rewardRecord() {
  const { inst } = InstanceGWLRLogic;
  const {
    hunterStar: stars = 0,
    rate = 1,
    refreshCost: priceOfRate = 0,
    dayRewardsTime: claimedAt,
  } = inst.playerHunter?.treasureDayRewardInfo ?? {};
  return {
    starTotalNum: stars,
    rate,
    refreshCost: priceOfRate,
    isHadGift: num(claimedAt) > 0,
    isStill: inst.getSummonNum() > 0,
    maxPer: numberSetting(Setting.HUNT_REWARD_RATE),
    ItemData: TemplateReader.getTemplateById(TemplateReader.FB_HUNTER_REWARDS, Math.max(stars, 1))?.rewards ?? '',
    RefreshHandler: Callback.of(null, sendRefreshDayRewardRate, [], false),
    GetRewardHandler: Callback.of(null, hunterDayRewardReq),
    messageID: MessageBoxID.GWLR_TODAY_REWARD,
  };
}

export function sendRefreshDayRewardRate(): void {
  Requests.send(
    API.ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshDayRewardRateReq,
    {},
    { once: true, freeAtFirst: true },
  );
}

/** Stores the raised rate of the daily reward, and updates the window that shows it. */
export function recvRefreshDayRewardRate(
  reply: Reply<'ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshDayRewardRateReq'>,
): void {
  const { inst } = InstanceGWLRLogic;
  const { playerHunter } = inst;
  if (playerHunter) {
    playerHunter.treasureDayRewardInfo ??= { hunterStar: 0, rate: 1, refreshCost: 0, dayRewardsTime: 0n };
    Object.assign(playerHunter.treasureDayRewardInfo, copyOf(reply));
  }
  GameEventManager.eventMsg(API.ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshDayRewardRateReq, rewardRecord());
}

export function hunterDayRewardReq(): void {
  Requests.send(API.ProtoPlayerMonsterHunter_PlayerMonsterHunterReceiveMonsterHunterDayRewardReq, {}, { once: true });
}

/** Shows the daily reward that the player has claimed. */
export function hunterDayRewardResp(
  reply: Reply<'ProtoPlayerMonsterHunter_PlayerMonsterHunterReceiveMonsterHunterDayRewardReq'>,
): void {
  const { inst } = InstanceGWLRLogic;
  const { dayRewards, playerHunter } = reply;
  if (playerHunter) inst.playerHunter = playerHunter;
  showRewards(dayRewards);
  inst.redraw();
  GameEventManager.eventMsg(API.ProtoPlayerMonsterHunter_PlayerMonsterHunterReceiveMonsterHunterDayRewardReq, reply);
}
