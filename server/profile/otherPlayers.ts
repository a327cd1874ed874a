/*
 * Three registrations share the lookups and score helpers imported here. The profile request
 * resolves a uid to the player whose army stands behind it, and may dress that player up as a
 * stranger from another realm. The comparison request describes the asking player and one other
 * with the same function, so both entries are built alike. The duel registration checks its rival
 * in the same way as the comparison and leaves the teams to `duelAgainst`.
 */
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { attributesOf, LEVEL, PROSPERITY } from '../player/attributes';
import { shownVip } from '../player/preferences';
import { framesOf, portraitOf, OWNED } from '../player/frames';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { troopsOf } from '../troops/troops';
import { OWN_REALM } from '../field/realms';
import { legionOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { drumOf } from '../temple/ownDrum';
import { beastsOf } from '../temple/ownBeasts';
import { artifactsOf } from '../temple/ownArtifacts';
import { armyOwner, strangerBy } from '../season/serverRankings';
import { powerRank } from '../social/rankings';
import { reputationOf } from './reputation';
import { sharedBonuses } from '../heroes/heroBonuses';
import { teamPower, heroesByPower } from '../heroes/heroPower';
import { heroRecord } from '../heroes/heroRecords';
import { troopRecord } from '../heroes/troopRecords';
import { BattleType } from '../../src/core/BattleType';
import { duelAgainst } from '../battle/battleSetup';
import { onBattle } from '../battle/battles';

// What a player can see of others: their profile, heroes and troops, and who has a certain hero

export const MAX_SHOWN = 5;

on('ProtoPlayer_PlayerOtherPlayerInfoReq', ({ uid }, context) => {
  const other = armyOwner(context.server, Number(uid));
  need(other);
  // A found player whose uid differs from the requested one only lends his army to a stranger.
  // Name, icon, realm and share of power then come from the stranger, while level, heroes and
  // troops still come from `other`.
  const stranger = other.uid === Number(uid) ? null : strangerBy(Number(uid));
  const { name, icon } = stranger ?? profileOf(other);
  const attributes = attributesOf(other);
  const best = heroesByPower(other);
  const shared = sharedBonuses(other);
  // A stranger must not show the legion of the player behind him, so the lookup is skipped and all
  // faction fields are left out.
  const legion = stranger ? null : legionOf({ server: context.server, player: other });

  // Spreading `false` or `null` adds nothing, so `rank` and the faction fields are absent instead
  // of empty. A stranger's power is scaled: a team power of 1001 with a share of 0.5 is shown as
  // 500. Troops are sorted by their computed power before the list is cut, so each one needs its
  // record first.
  return {
    name,
    icon,
    power: Math.floor(teamPower(other, best) * (stranger?.share ?? 1)),
    lv: attributes[LEVEL],
    vipLv: shownVip(other),
    ...(!stranger && { rank: powerRank(context, other) }),
    ...(legion && {
      factionId: legion.uid,
      factionName: legion.name,
      factionJob: legion.members[other.uid].job,
      factionFame: legion.fame,
      factionContribution: legion.members[other.uid].contribution,
    }),
    fight: stranger || other === context.player ? 0 : 1,
    serverId: stranger?.realm ?? OWN_REALM,
    loginAdd: profileOf(other).place,
    mostHeros: best.slice(0, MAX_SHOWN).map(({ hero }) => heroRecord(other, hero, shared)),
    mostSoldiers: Object.values(troopsOf(other))
      .map((troop) => troopRecord(other, troop))
      .sort((a, b) => Number(b.power) - Number(a.power))
      .slice(0, MAX_SHOWN),
  };
});

on('ProtoPlayer_PlayerComparePlayerReq', ({ otherPlayerUid }, { server, player, now }) => {
  const other = server.playerByUid(Number(otherPlayerUid));
  // Comparing a player with himself is refused, as is an unknown uid.
  need(other && other !== player);
  const describe = (person: Player): Init<Messages['ProtoPlayer.PlayerCompareInfo']> => {
    const { held } = framesOf(person, now);
    const { active, step } = beastsOf(person);
    // Despite their names, `heroMaxNum` and `armyMaxNum` count what the player has now. `titleNum`
    // counts only frames in the state `OWNED`, and a player without a legion gets a `factionLv` of
    // 0.
    return {
      playerUid: person.uid,
      name: profileOf(person).name,
      icon: portraitOf(person, now),
      power: teamPower(person),
      lv: attributesOf(person)[LEVEL],
      factionLv: legionOf({ server, player: person })?.level ?? 0,
      heroMaxNum: Object.keys(heroesOf(person)).length,
      armyMaxNum: Object.keys(troopsOf(person)).length,
      titleNum: Object.values(held).filter(({ state }) => state === OWNED).length,
      prestigeLv: reputationOf(person).level,
      weaponLv: artifactsOf(person).level,
      horseLv: step,
      horseNum: active.length,
      zhanguLv: drumOf(person).level,
      prosperityLv: attributesOf(person)[PROSPERITY] ?? 0,
    };
  };
  return { playerInfos: [describe(player), describe(other)] };
});

/** A duel that a player fights against another one from his profile. It brings nothing, so it has no `end`. */
onBattle(BattleType.COMBAT_TYPE_QIECUO, {
  open({ server, player }, _instId, params) {
    // For this battle type, `params` carries nothing but the rival's uid.
    const rival = server.playerByUid(Number(params));
    need(rival && rival !== player);
    return duelAgainst(player, rival, BattleType.COMBAT_TYPE_QIECUO);
  },
});
