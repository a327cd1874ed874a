import type { GameServer } from '../core/GameServer';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { placeOf, seatAt } from './seats';
import { GUARD_NAME } from './seatRecords';
import { row } from '../core/tables';
import { translate } from '../core/translation';

// Reports about challenges for posts (offices in cities).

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
  const { name: city } = row('CITY', cityId)!;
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
