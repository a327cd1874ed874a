import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Side } from '../../src/worldmap/cityRules';
import { runIn } from '../activities/schedule';
import type { GameServer } from '../core/GameServer';
import { rankScores } from '../core/ranked';
import { row } from '../core/tables';
import { translate } from '../core/translation';
import { isComputerPlayer } from '../core/uids';
import { multiplyRewards, mergeRewards } from '../player/rewards';
import { MailKind } from '../social/mailbox';
import { sendMail } from '../social/mails';
import { payRankPrize } from '../social/rankPrizes';
import { type City, cityRow } from './cities';
import { onCity } from './cityOwners';
import { countDefence, cycleOf, isUnderWay } from './counterattack';

// The end of an attack by an NPC army: the defenders get their rewards. A city that was not held loses a level.

/** Prize tables for the best defenders of a city. */
const PRIZES = { daily: 27, counterattack: 28 } as const;

onCity({
  /** Pays the defenders of a city when the attack of an NPC army is over. A city that was not held loses a level. */
  ended(server, city) {
    const { army } = city;
    const armyRow = row('CITYATKNPC', army?.id ?? 0);
    if (!army || !armyRow) return;
    delete city.army;
    // Armies of an earlier counterattack no longer count, since its defenders have already been paid.
    const isOfPresentCounterattack = army.strikesBack && army.at >= cycleOf(server).announced;
    if (isOfPresentCounterattack) countDefence(server, army.defenders);
    const isArmyLeft = city.troops.some(({ side }) => side === Side.ATTACK);
    const isCityHeld = !isArmyLeft;
    if (!isCityHeld) city.level = Math.max(cityRow(city.id).cityLvMin, city.level - 1);

    // The defenders with the most victories get prizes. If they have held the city, each one also gets a reward.
    const prizes = isUnderWay(server) ? PRIZES.counterattack : PRIZES.daily;
    const title = translate('Defence of {s1}', cityRow(city.id).name);
    // Additional reward while the event with the demon army is running.
    const event = runIn({ server, now: server.now }, PanelManageIdx.ACTIVITY_MAGIC_ARMY_ATTACK_CITY);
    const rewards = mergeRewards([multiplyRewards(armyRow.reward, armyRow.num), event?.define.param2 ?? '']);
    // Defenders with equal victories are ordered by their last victory: the earlier one ranks higher.
    const ranking = rankScores(army.defenders, army.since);
    for (const [i, [uid, victories]] of ranking.entries()) {
      const rank = i + 1;
      if (victories) payRankPrize(server, uid, prizes, title, rank);
      if (isCityHeld) rewardDefender(server, uid, city, { armyName: armyRow.name, rewards });
    }
  },
});

/** Template of the mail that rewards the defenders of a city. */
const DEFENDED_TEMPLATE = 1105;

/** Sends a player the reward for the successful defence of a city by mail. */
function rewardDefender(
  server: GameServer,
  uid: number,
  { id }: City,
  { armyName, rewards }: { armyName: string; rewards: string },
): void {
  const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
  if (!player) return;
  const { name } = cityRow(id);
  sendMail(server, player, {
    kind: MailKind.SYSTEM,
    // `title` and `text` contain the values for the placeholders of the template.
    template: DEFENDED_TEMPLATE,
    title: name,
    text: `${name},${armyName}`,
    rewards,
    sender: translate('The Chancellor'),
  });
}
