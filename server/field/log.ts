import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { cellAt } from '../../src/fieldmap/grid';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import { type March, placeAt } from './March';
import { MarchStatus } from '../../src/fieldmap/rules';
import { translate } from '../core/translation';
import type { DeepReadonly } from '../core/Slices';
import { siteAt } from './sites';

// Reports of fights on the treasure map: the log that all players see, and mails to both fighters

type WireEvent = Init<Messages['ProtoQinHuangTreasure.EventLog']>;

const KEPT_EVENTS = 100;
/** Where a fight took place: the values of `eventType` in the log. */
enum FightPlace {
  ON_THE_WAY = 1,
  AT_A_SITE,
  FROM_AMBUSH,
}

/** Mail templates: two for the defender, one for the attacker. */
const ATTACKED_MAIL = 1002;
const ATTACKED_GATHERING_MAIL = 1004;
const ATTACKER_MAIL = 1007;

const events = (server: GameServer) => server.world.slice('fieldEvents', () => ({ all: [] as WireEvent[] }));

/** Fights on the treasure map, the newest first. */
export const eventLog = (server: GameServer): DeepReadonly<WireEvent[]> =>
  server.world.look('fieldEvents', () => ({ all: [] as WireEvent[] })).all;

/** Adds a fight between two marches to the log of the treasure map, and sends both players a report. */
export function logFight(server: GameServer, attacker: March, defender: March, winner: March, now: number): void {
  const { x, y } = placeAt(defender, now);
  const cell = cellAt(x, y);
  const site = siteAt(server, defender.target)?.id ?? 0;
  const log = events(server);
  const event = {
    eventType: placeOfFight(attacker, site),
    playerUid1: attacker.leader.uid,
    playerName1: attacker.leader.name,
    factionId1: attacker.leader.legion,
    playerUid2: defender.leader.uid,
    playerName2: defender.leader.name,
    factionId2: defender.leader.legion,
    attackPlayerUid: attacker.leader.uid,
    winPlayerUid: winner.leader.uid,
    elementId: site,
    coordinate: `(${cell.x},${cell.y})`,
    createTime: Math.round(now * 1000),
  };

  log.all = [event, ...log.all].slice(0, KEPT_EVENTS);
  reportAttack(server, attacker, defender, winner, now);
}

function placeOfFight(attacker: March, site: number): FightPlace {
  if (attacker.status === MarchStatus.AMBUSHES) return FightPlace.FROM_AMBUSH;
  return site ? FightPlace.AT_A_SITE : FightPlace.ON_THE_WAY;
}

/** Sends both players a mail about the fight: the opponent, the place and the winner. */
export function reportAttack(server: GameServer, attacker: March, defender: March, winner: March, now: number): void {
  const place = placeAt(defender, now);
  const cell = cellAt(place.x, place.y);
  const sendReport = ({ leader }: March, { leader: opponent }: March, template: number) => {
    const player = isComputerPlayer(leader.uid) ? null : server.playerByUid(leader.uid);
    if (!player) return;
    sendMail(server, player, {
      kind: MailKind.REPORT,
      template,
      title: opponent.name,
      text: [opponent.name, cell.x, cell.y, winner.leader.name].join(),
      sender: translate('Your scouts'),
    });
  };
  const wasGathering = defender.status === MarchStatus.COLLECTS;
  sendReport(defender, attacker, wasGathering ? ATTACKED_GATHERING_MAIL : ATTACKED_MAIL);
  sendReport(attacker, defender, ATTACKER_MAIL);
}
