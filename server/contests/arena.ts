import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { climbReward, isFight, isWareReached, mayRise, UNRANKED, LAST_STAGE } from '../../src/pvp/arena/arenaRules';
import { climberOf } from './climber';
import { placeOf, leaveLadder } from './ladder';
import { useAttempts } from '../modes/attempts';
import { attributesOf, EXPERIENCE, LEVEL } from '../player/attributes';
import { onBattle } from '../battle/battles';
import { keepBattle } from '../battle/battleReports';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { numberSetting, setting, table } from '../core/tables';
import { countChallenge } from '../tasks/challengeTasks';
import { restrictShop } from '../shop/shop';
import { duelAgainst } from '../battle/battleSetup';
import { simulateBattle } from '../battle/battleResults';
import { ATTACK, DEFENCE, mayEnter } from './arenaRecords';
import { isStillOpponent } from './arenaOpponents';
import { recordBestPlace, inGold, applyResult } from './arenaPlaces';

// The arena: players fight for the places of a ladder, the ranking of their stage (league). The winner takes the
// loser's place. `ladder` stores the places, and `climber` the rest of a player's state.
//
// The course of an attack: `arenaOpponents` offers five opponents, the player attacks one of them (`onBattle`), and
// `arenaPlaces` changes the places. Each day, the places bring a reward by mail.

// Attacks

onBattle(ATTACK, {
  /**
   * Fights for the place of an offered opponent. The server decides the battle at once; the client then only shows it.
   * `shownPlace` is the opponent's place as the player saw it.
   */
  open(context, shownPlace, opponentUid) {
    const { server, player } = context;
    need(mayEnter(player), Text.NOT_OPEN);
    const opponent = server.playerByUid(Number(opponentUid));
    const { stage, offered } = climberOf(player);
    need(opponent && offered.includes(opponent.uid), Text.HAS_CHANGED);
    need(isStillOpponent(server, player, opponent, shownPlace), Text.HAS_CHANGED);

    // A victory changes both places, so read them first.
    const wasUnranked = !placeOf(server, stage, player.uid);
    const opponentPlace = placeOf(server, stage, opponent.uid);
    const setup = duelAgainst(player, opponent, ATTACK, opponentPlace, DEFENCE);
    useAttempts(context, ATTACK);
    const { star } = simulateBattle(setup, player);
    const isWon = star > 0;
    const reportId = keepBattle(server, setup);

    const [oldPlace, newPlace] = applyResult(server, { attacker: player, defender: opponent, isWon, reportId });
    const dropStr = isWon ? rewardVictory(context, opponent, newPlace, { wasUnranked }) : '';
    // The rewards may have changed the level and the experience.
    const { [LEVEL]: level, [EXPERIENCE]: exp } = attributesOf(player);
    // The client ignores the first two values of `params`.
    const params = `0:0:${oldPlace}:${newPlace}`;
    const result = { type: ATTACK, instId: setup.instId, star, dropStr, params, level, exp };
    context.pushAfter('ProtoCampaign_CampaignBattleCallBackReq', result);
    return setup;
  },
});

/** Gives the rewards for a victory in which the player has won `place`, and returns them as text. */
function rewardVictory(
  context: Context,
  beaten: Player,
  place: number,
  { wasUnranked }: { wasUnranked: boolean },
): string {
  const { player } = context;
  const climber = climberOf(player);
  const hasTakenRevenge = climber.beatenBy === beaten.uid;
  if (hasTakenRevenge) climber.beatenBy = 0;
  const gold = recordBestPlace(player, place, { wasUnranked });
  countChallenge(context, FunctionManageIdx.HOME_ARENA);
  const rewards = [setting(Setting.ARENA_SPOILS), ...(gold ? [inGold(gold)] : [])].join();
  give(context, rewards);
  return rewards;
}

/** A sweep: beats an opponent below the player's own place without a battle. */
on('ProtoCampaign_CampaignArenaSweepReq', ({ ranking: opponentPlace }, context) => {
  const { server, player } = context;
  const ownPlace = placeOf(server, climberOf(player).stage, player.uid) || UNRANKED;
  need(mayEnter(player) && opponentPlace > 0);
  need(!isFight(opponentPlace, ownPlace), Text.HAS_CHANGED);
  useAttempts(context, ATTACK);
  countChallenge(context, FunctionManageIdx.HOME_ARENA);
  const rewards = setting(Setting.ARENA_SPOILS);
  give(context, rewards);
  return { rewards };
});

// Moving up to the next stage (league)

/**
 * Moves the player up to the next stage (league) of the arena. He gets gold for all places that were still above him in
 * the ranking of the old one.
 */
on('ProtoCampaign_CampaignArenaUpgradeRankReq', (_request, context) => {
  const { server, player } = context;
  const climber = climberOf(player);
  const { stage: oldStage, best } = climber;
  need(mayMoveUp(player, best));
  const lastPlace = placeOf(server, oldStage, player.uid) || UNRANKED;
  const gold = climbReward([...table('ARENAREWARD').values()], oldStage, lastPlace, 1);
  if (gold) give(context, inGold(gold));
  leaveLadder(server, oldStage, player.uid);
  climber.stage = oldStage + 1;
  climber.best = 0;
  climber.change = 0;
  climber.offered = [];
  climber.beatenBy = 0;
  return { rank: climber.stage, ranking: 0 };
});

/**
 * Whether the player may enter the next stage (league) of the arena. `place` is the one that counts for it, 0 for none.
 */
export function mayMoveUp(player: Player, place: number): boolean {
  const { stage } = climberOf(player);
  const progress = { stage, best: place || UNRANKED, level: attributesOf(player)[LEVEL] };
  const isLastStage = stage >= LAST_STAGE;
  return !isLastStage && mayRise(progress, stage + 1, setting(Setting.RISE_LEVELS), numberSetting(Setting.RISE_PLACE));
}

restrictShop(GameDataConfig.SHOP_TYPE_ARENA_RANK, ({ player }, ware) => {
  const { stage, best } = climberOf(player);
  return isWareReached(ware, stage, best || UNRANKED);
});
