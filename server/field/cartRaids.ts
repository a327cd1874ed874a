import { cargo } from '../../src/events/escortRules';
import { FightKind, MarchStatus } from '../../src/fieldmap/rules';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import { changePlayer } from '../core/reach';
import { parseRewards, mergeRewards } from '../player/rewards';
import { existingRow } from '../core/tables';
import { TREASURE } from './land';
import { reportAttack } from './log';
import { type March, Next } from './March';
import { groupOwner } from './marches';
import { saveMarch, showSpoils } from './marchUpdates';
import { sendToWatchers } from './fieldWatchers';
import { LARGEST_LOSS_OF_WINNER, hurt, luck, showFight, strengthOf, ALL_HEALTH } from './marchFights';
import { giveUpMarch } from './marchWays';
import { EscortText, tradeOf, escortLimits, sendTrade, raidsLeft, countRaid, logRaid, cartRecord } from './escortTrade';

// Raids: an enemy march catches a cart and fights its escort. The winner takes goods, and the cart moves on with a
// smaller reward for its owner.

/** Factor of a cart's reward after each raid. */
const REWARD_AFTER_RAID = 0.9;
/** Id in `NOTICE` of the message that a cart was robbed. All players who have the treasure map open receive it. */
const ROBBED_NOTICE = 3001;

/** An enemy has reached a cart and attacks it. The cart moves on even if it is robbed. */
export function attackCart(server: GameServer, raider: March, escort: March, now: number): void {
  const cart = escort.cart!;
  const player = groupOwner(server, raider);
  // During the march, other players may have raided the cart, or this player may have raided another cart.
  const canRaid = cart.raids < escortLimits().perCart && (!player || raidsLeft(player, now) >= 1);
  if (!canRaid) {
    giveUpMarch(server, raider, now);
    return;
  }
  const raiderStrength = strengthOf(raider) * luck();
  const guardStrength = strengthOf(escort);
  const isRobbed = raiderStrength >= guardStrength;
  const healthLost = isRobbed ? (LARGEST_LOSS_OF_WINNER * guardStrength) / raiderStrength : ALL_HEALTH;
  hurt(server, raider, healthLost);

  const rewardBefore = rewardOf(cart);
  const loot = isRobbed ? existingRow('EXPRESS', cart.quality).rewards3 : '';
  if (isRobbed) {
    raider.goods = mergeRewards([raider.goods, loot]);
    cart.raids++;
    // Lowers the reward of the cart's owner.
    cart.rate *= REWARD_AFTER_RAID;
    const textParams = [raider.leader.name, escort.leader.name];
    sendToWatchers(server, [TREASURE], 'ProtoChat_ChatPushNoticeReq', { noticeId: ROBBED_NOTICE, textParams });
  }
  reportRaid(server, { raider, escort, isRobbed, loot, loss: lossOf(rewardBefore, rewardOf(cart)) }, now);

  const kind = FightKind.MARCH;
  showFight(server, raider, now, { kind, won: isRobbed, against: escort.key }, Next.GO_HOME);
  if (isRobbed) showSpoils(server, raider, loot);
  // This update shows clients the fight. On the server the cart never stops, so its status is reset right afterwards.
  saveMarch(server, escort, { status: MarchStatus.FIGHTS, fight: { kind, won: !isRobbed, against: raider.key } });
  escort.status = MarchStatus.MOVES;
  escort.fight = null;
}

/** The cart's reward after the raids so far. */
const rewardOf = ({ quality, extra, rate, hourRate }: NonNullable<March['cart']>) =>
  parseRewards(cargo([existingRow('EXPRESS', quality).reward1, extra], rate * hourRate));

/** What is missing in a reward compared with the same reward before, as a reward text. */
function lossOf(before: ReturnType<typeof rewardOf>, after: ReturnType<typeof rewardOf>): string {
  return after
    .map(({ type, id, count }, i) => ({ type, id, lost: before[i].count - count }))
    .filter(({ lost }) => lost)
    .map(({ type, id, lost }) => `${type}:${id}:${lost}`)
    .join(',');
}

/** The result of a raid on a cart. */
interface Raid {
  raider: March;
  escort: March;
  isRobbed: boolean;
  /** What the raider has won. */
  loot: string;
  /** The amount by which the raid has lowered the reward of the cart's owner. */
  loss: string;
}

/** Reports a raid to the raider and to the cart's owner in their escort logs, unless they are computer players. */
function reportRaid(server: GameServer, { raider, escort, isRobbed, loot, loss }: Raid, now: number): void {
  const player = groupOwner(server, raider);
  if (player) {
    countRaid(player, now);
    logRaid(player, now, isRobbed ? EscortText.RAID_WON : EscortText.RAID_LOST, escort.leader.name, loot);
    changePlayer(server, player, (context) => sendRaid(context, escort));
  }

  const { uid } = escort.leader;
  const owner = isComputerPlayer(uid) ? null : server.playerByUid(uid);
  if (owner) {
    logRaid(owner, now, isRobbed ? EscortText.CART_ROBBED : EscortText.CART_DEFENDED, raider.leader.name, loss);
    // The owner also gets a report of the fight.
    reportAttack(server, raider, escort, isRobbed ? raider : escort, now);
    changePlayer(server, owner, (context) => sendRaid(context, escort));
  }
}

/** Sends the raider or the cart's owner the cart's new state and the escort log. */
function sendRaid(context: Context, escort: March): void {
  sendTrade(context);
  context.push('ProtoEscort_EscortGetAllEscortMarchRouteInfoReq', { escortMarchInfos: [cartRecord(escort)] });
  context.push('ProtoEscort_EscortGetEventLogReq', { eventLog: tradeOf(context.player).log });
}
