import type { Context } from '../core/Context';
import { afterEachReply } from '../core/handlers';
import { later } from '../core/later';
import { isOwed, type Owed, owedTo } from '../core/records';
import { mergeRewards } from '../player/rewards';
import { sendMail } from './mails';
import { type Letter, MailKind } from './mailbox';
import { translate } from '../core/translation';

/**
 * Mails a letter in one of the next seconds. Use this when many players get one at the same time, for example at the
 * end of a day.
 */
export const sendLater = later<{ uid: number; letter: Letter }>('letter', (server, { uid, letter }) => {
  const receiver = server.playerByUid(uid);
  if (receiver) sendMail(server, receiver, letter);
});

/**
 * Mails the player all rewards that he could still have claimed, for example in an activity that has ended. `rewards`
 * lists them by the name of the activity.
 */
export function mailRewards({ server, player }: Pick<Context, 'server' | 'player'>, rewards: Owed): void {
  const allRewards = Object.values(rewards).flat();
  if (!allRewards.length) return;
  sendMail(server, player, {
    kind: MailKind.SYSTEM,
    title: translate('What you had still to claim'),
    text: translate('This was still yours to claim, my lord: {s1}.', Object.keys(rewards).join('; ')),
    rewards: mergeRewards(allRewards),
    waitsForEver: true,
    sender: translate('The Chancellor'),
  });
}

afterEachReply((context) => {
  if (!isOwed(context)) return;
  const owed = owedTo(context);
  mailRewards(context, owed);
  for (const from of Object.keys(owed)) delete owed[from];
});
