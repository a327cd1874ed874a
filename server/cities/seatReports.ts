import type { GameServer } from '../core/GameServer';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { placeOf, seatAt, guardKey, guardTeam, holderOf, postAt } from './seats';
import { existingRow } from '../core/tables';
import { translate } from '../core/translation';
import { enemyTeam } from '../battle/battleSetup';
import { heroesInTeam } from '../battle/contestants';
import { powerOf } from '../heroes/heroPower';

// Reports about challenges for posts (offices in cities), and the teams that fight for them as texts.

export const GUARD_NAME = translate('City Guard');

/** Template of the mail to a player whose post was challenged. */
const CHALLENGED_TEMPLATE = 1006;

/** A player, the attacker, challenges the holder of a post. */
export interface Challenge {
  server: GameServer;
  attacker: Player;
  postKey: string;
  now: number;
}

/** First part of the report about a challenge: "attacker,name,holder,name,milliseconds,0". */
export function reportHead({ server, attacker, postKey, now }: Challenge, holder: Player | null): string {
  const holderName = holder ? withoutSeparators(profileOf(holder).name) : GUARD_NAME;
  const attackerName = withoutSeparators(profileOf(attacker).name);
  return [attacker.uid, attackerName, seatAt(server, postKey).uid, holderName, Math.floor(now * 1000), 0].join();
}

/** Sends the holder of a challenged post a mail about the challenge, whether he has kept or lost the post. */
export function mailReport(
  { server, attacker, postKey }: Challenge,
  holder: Player,
  { isWon, reportId }: { isWon: boolean; reportId: number },
): void {
  const [cityId] = placeOf(postKey);
  const { name: city } = existingRow('CITY', cityId);
  const newHolder = isWon ? attacker : holder;
  sendMail(server, holder, {
    kind: MailKind.REPORT,
    // `title` and `text` contain the values for the placeholders of the template.
    template: CHALLENGED_TEMPLATE,
    title: city,
    text: [profileOf(attacker).name, city, profileOf(newHolder).name].map(withoutSeparators).join(),
    sender: translate('Your captains'),
    report: reportId,
  });
}

/** Removes the characters that separate the fields of a report. */
const withoutSeparators = (name: string) => name.replace(/[,;|]/g, ' ');

// The teams that defend a post: those of its holder, or guards. Texts have the form "hero|hero|…|power"

/** All teams that defend a post. There are as many as teams of guards. */
export const teamTexts = (server: GameServer, postKey: string) =>
  postAt(postKey)!
    .npc.split(',')
    .map((_, number) => teamText(server, postKey, number));

/** The team with this number that defends a post. */
export function teamText(server: GameServer, postKey: string, number: number): string {
  const seat = seatAt(server, postKey);
  const holder = holderOf(server, seat);
  if (holder) return playerTeamText(holder, seat.teams[number]);
  const guards = guardTeam(postKey, number);
  const heroes = enemyTeam(guards).map(({ pos, heroInfo }) =>
    heroText(heroInfo.defId, guards.level, heroInfo.star, guardKey(number, pos)),
  );
  return [...heroes, guards.power].join('|');
}

/** A team of a player in the form of `teamText`. `team`: its heroes in the form of `Group.heroes`. */
export function playerTeamText(player: Player, team: string): string {
  const placed = heroesInTeam(player, team);
  const texts = placed.map(({ uid, id, level, star, quality }) => heroText(id, level, star, uid, quality));
  return [...texts, powerOf(player, placed)].join('|');
}

/** A hero of a defending team in the form that clients read. `key`: his uid, or the `guardKey` of a guard. */
const heroText = (id: number, level: number, stars: number | undefined, key: number | string, quality = 0) =>
  `${id}_${level}_0_${stars}_${key}_${quality}`;
