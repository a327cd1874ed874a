import { GOLD } from '../player/attributes';
import { everyCity } from './cities';
import { attackOf, changeAttack, cycleOf } from './counterattack';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { anyComputerPlayer } from '../lords/computerPlayers';
import { isComputerPlayer } from '../core/uids';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import { onPeriodEnd } from '../core/periods';
import { rankScores } from '../core/ranked';
import { ITEM } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { translate } from '../core/translation';
import { resetCitiesWhenDue } from './cityResets';
import { goldOf, killsOf, stateOf } from './counterattackRecords';

// The end of a counterattack. NPC armies attack the cities in several rounds (`npcAttacks`). After the last round,
// `payDefenders` pays the players for the groups that they have defeated. Some time later, all cities fall to the NPC
// legion (`cityResets`). Then legions free them again (`freedCities`).
//
// During all this, clients receive each change of its state (`counterattackRecords`).

const SECONDS_BETWEEN_UPDATES = 5;
/**
 * Values for rounds during which the server was stopped: number of computer players who defend the cities, and the most
 * groups that each of them defeats.
 */
const UNSEEN_DEFENDERS = 12;
const UNSEEN_KILLS = 9;

on('ProtoCityWar_CityWarGetActInfoReq', (_request, { server }) => stateOf(server));

// Payment of the defenders, and the fall of the cities

const lastSentState = new WeakMap<GameServer, string>();

/** Pays the defenders when the last army is defeated, lets the cities fall, and sends the counterattack to clients. */
everySecond((server) => {
  if (isPayDue(server) && !everyCity(server).some(({ army }) => army?.strikesBack)) payDefenders(server);
  resetCitiesWhenDue(server);
  if (Math.floor(server.now) % SECONDS_BETWEEN_UPDATES) return;
  const state = stateOf(server);
  const text = JSON.stringify(state);
  if (lastSentState.get(server) !== text) server.pushToAll('ProtoCityWar_CityWarGetActInfoReq', state);
  lastSentState.set(server, text);
});

/** Whether the last round is over and the defenders have not been paid yet. */
function isPayDue(server: GameServer): boolean {
  const { number, lastRoundEnds } = cycleOf(server);
  const { cycle, isPaid } = attackOf(server);
  return server.now >= lastRoundEnds && !(cycle === number && isPaid);
}

/**
 * Pays the defenders even if the server was stopped when the counterattack ended. Its remaining armies fight on, but
 * their battles no longer count.
 */
onPeriodEnd(
  'counterattack',
  (server) => cycleOf(server).nextCycleBegins,
  (server) => {
    if (isPayDue(server)) payDefenders(server);
  },
);

/** Ends the counterattack: pays every player for the groups that he has defeated, by mail. */
function payDefenders(server: GameServer): void {
  const attack = changeAttack(server);
  // Computer players fight the rounds during which the server was stopped.
  const missedRounds = cycleOf(server).rounds.length - attack.marched;
  for (let i = 0; i < missedRounds * UNSEEN_DEFENDERS; i++) {
    const defender = anyComputerPlayer(server, Math.random);
    if (!defender) continue;
    const kills = 1 + Math.floor(Math.random() * UNSEEN_KILLS);
    attack.kills[defender.uid] = (attack.kills[defender.uid] ?? 0) + kills;
  }
  attack.isPaid = true;

  for (const [uid, kills] of rankScores(killsOf(server))) {
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    const gold = goldOf(kills);
    if (!player || !gold) continue;
    sendMail(server, player, {
      kind: MailKind.SYSTEM,
      title: translate('The counterattack is over'),
      text: translate("You have beaten {s1} groups of the land's armies. The realm thanks you.", kills),
      rewards: `${ITEM}:${GOLD}:${gold}`,
      sender: translate('The Chancellor'),
    });
  }
}

// Liberation of cities from the NPC legion

on('ProtoCityWar_CityWarGetDefNpcNumReq', (_request, { server }) => ({
  npcs: Object.fromEntries(everyCity(server).map(({ id, garrison }) => [id, garrison])),
}));
