import { onRequest, onPlayerOnline } from '../core/handlers';
import type { Player } from '../core/Player';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import { translate } from '../core/translation';

// Phones leave the game to pay, which closes the connection. When the player comes back, a mail says what has arrived
// meanwhile.

/** Purchases that were delivered since the player's last heartbeat. His client may not have received them. */
const UNSEEN = 'paidUnseen';
export const unseenPurchases = (player: Player) => player.slice<{ name: string; goods: string }[]>(UNSEEN, () => []);
const hasUnseen = (player: Player) => player.has(UNSEEN) && player.look<unknown[]>(UNSEEN, () => []).length > 0;

/**
 * Phones leave the game to pay, which closes the connection. A heartbeat shows that the client has received everything
 * sent before.
 */
onRequest('ProtoPlayer_PlayerHeartbeatReq', ({ player }) => {
  if (hasUnseen(player)) unseenPurchases(player).length = 0;
});

/** Sends a mail that says what has arrived while the player was away. The goods are already in his bag. */
onPlayerOnline(({ server, player }) => {
  if (!hasUnseen(player)) return;
  for (const { name, goods } of unseenPurchases(player).splice(0))
    sendMail(server, player, {
      kind: MailKind.SYSTEM,
      title: translate('Your purchase has arrived'),
      text: translate('It was paid while you were away, my lord, and is yours: {s1}.', name),
      rewards: goods,
      hasRewards: true,
      sender: translate('The Chancellor'),
    });
});
