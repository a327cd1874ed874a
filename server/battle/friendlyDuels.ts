import { BattleType } from '../../src/core/BattleType';
import { need } from '../core/Refusal';
import { duelAgainst } from './battleSetup';
import { onBattle } from './battles';

/** A duel that a player fights against another one from his profile. It brings nothing, so it has no `end`. */
onBattle(BattleType.COMBAT_TYPE_QIECUO, {
  open({ server, player }, _instId, params) {
    const rival = server.playerByUid(Number(params));
    need(rival && rival !== player);
    return duelAgainst(player, rival, BattleType.COMBAT_TYPE_QIECUO);
  },
});
