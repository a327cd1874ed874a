import type { RequestName } from '../../src/proto/Proto';
import { allOrNothing } from '../core/atOnce';
import { Context } from '../core/Context';
import { type Handler, on, onRequest, onPlayerOnline } from '../core/handlers';
import { existingRow } from '../core/tables';
import { mergeRewards } from '../player/rewards';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import { translate } from '../core/translation';
import { simulateBattle } from './battleResults';
import { type BegunBattle, noBattle, battleStateOf, battleKinds, endBattle } from './battles';

// Battles that a player has left, for example by closing the game. Some kinds also count without him (`isBinding`): the
// server computes their result, and he gets it by mail with the rewards.

onRequest('ProtoCampaign_CampaignBatValidReq', endInAbsence);

onPlayerOnline(endInAbsence);

/**
 * If the player has left a battle that also counts without him, computes its result and mails him the rewards. Called
 * when he begins another battle or comes online again.
 */
function endInAbsence(requestContext: Context): void {
  const { server, player } = requestContext;
  const battle = player.look('battle', noBattle).now as BegunBattle | undefined;
  if (!battle || !battleKinds.get(battle.setup.type)?.isBinding) return;
  // The rewards of this battle are mailed, so it needs a context of its own.
  const battleContext = new Context(server, player);
  try {
    allOrNothing(() => finishAndMail(battleContext, battle));
  } catch (error) {
    // The player's request has nothing to do with the old battle, so it continues.
    server.report(error);
  }
  // The client receives the battle's changes together with the reply to the present request.
  requestContext.pushesBeforeReply.push(...battleContext.pushesBeforeReply);
}

/** Computes the result of a battle that the player has left, and mails it to him with the rewards. */
function finishAndMail(context: Context, battle: BegunBattle): void {
  const { server, player } = context;
  const rewards: string[] = [];
  // `give` now collects the rewards here, for the mail.
  context.rewardsForMail = rewards;

  const state = battleStateOf(player);
  delete state.now;
  const result = endBattle(context, battle, simulateBattle(battle.setup, player));

  const { title, win: isBossBattle } = existingRow('FORMATION', result.type);
  const textOfResult = result.star
    ? translate('Your team fought on without you and won.')
    : translate('Your team fought on without you and lost.');
  sendMail(server, player, {
    kind: MailKind.SYSTEM,
    title: withoutPlaceholders(title) || translate('The battle of your team'),
    // Battles against a boss are about the damage, and have no victory or defeat.
    text: isBossBattle ? translate('Your team fought on without you to the end.') : textOfResult,
    rewards: mergeRewards(rewards),
    sender: translate('Your captains'),
  });

  // If the client still shows this battle, it will report the end and get this result.
  state.missed = result;
}

/** The beginning of a battle's title. In the battle, names and numbers take the place of "{s1}" and what follows. */
const withoutPlaceholders = (title: string) => title.replace(/ ?\{.*/, '');

/**
 * Registers the handler of a request that brings progress without a battle, such as a sweep (winning a beaten stage
 * again). The player's present battle ends first: otherwise he could report its end later and be paid twice.
 */
export function onWithoutBattle<N extends RequestName>(name: N, handler: Handler<N>): void {
  onRequest(name, (context) => {
    endInAbsence(context);
    if (context.player.look('battle', noBattle).now) delete battleStateOf(context.player).now;
  });
  on(name, handler);
}
