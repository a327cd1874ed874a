import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { heroById, heroesOf, newHero, type Hero } from './heroes';
import { troopId, troopsOf } from '../troops/troops';
import { need } from '../core/Refusal';
import { give, HERO, ITEM, onReward, pay } from '../player/rewards';
import { existingRow, row } from '../core/tables';
import { groupsOf, membersOf } from '../troops/groups';
import { saveTeam, teamOf, teamsOf } from './teams';
import { heroStatus } from './heroRecords';
import { troopUpdate } from './troopRecords';
import { heroOf, sendHeroProps, sendHeroRecords } from './heroUpdates';
import { byQuality } from './heroCosts';

// New heroes, the soldiers that heroes lead, and the teams in which they fight.

// New heroes

/** Calls a hero whom the player does not have yet, for souls of this hero. */
on('ProtoHero_HeroCompositeReq', ({ heroDefId }, context) => {
  const template = row('HERO', heroDefId);
  need(template && !heroById(context.player, heroDefId));
  pay(context, `${ITEM}:${template.needSoul}:${byQuality(row('HEROSTAR', template.star)?.active, heroDefId)}`);
  give(context, `${HERO}:${heroDefId}:1`);
  return { heroDefId };
});

/** Gives a hero. If the player already has him, he gets souls of the hero instead. */
onReward(HERO, (context, id) => {
  const { player } = context;
  const existing = heroById(player, id);
  // Send this before the hero's record: the client recognises a new hero by having no record of him.
  context.push('ProtoHero_HeroNewHeroReq', { heroDefId: id, haveGot: existing ? 1 : 0 });
  if (existing) {
    const template = existingRow('HERO', id);
    give(context, `${ITEM}:${template.needSoul}:${byQuality(row('HEROSTAR', template.star)?.backNum, id)}`);
    return;
  }
  const hero = newHero(player, heroesOf(player), id);
  sendHeroRecords(context, [hero]);
  if (hero.troop) context.push('ProtoBarracks_BarracksUpdateSoldierReq', troopUpdate(player, [hero.troop]));
});

// Troop types that heroes lead

/**
 * Gives a troop type to a hero, or with 0 takes away the one that he leads. If another hero leads the new one, the two
 * heroes exchange theirs. Returns this other hero, and the new status of each changed hero by his uid.
 */
function assignTroop(
  context: Context,
  hero: Hero,
  troop: number,
): { previousLeader?: Hero; heroStatus: Record<string, string> } {
  const { player } = context;
  const previousTroop = hero.troop;
  const others = Object.values(heroesOf(player)).filter((other) => other !== hero);
  const previousLeader = troop ? others.find((other) => other.troop === troop) : undefined;
  if (previousLeader) previousLeader.troop = previousTroop;
  hero.troop = troop;
  const changedTroops = [...new Set([previousTroop, troop])].filter(Boolean);
  if (changedTroops.length) context.push('ProtoBarracks_BarracksUpdateSoldierReq', troopUpdate(player, changedTroops));
  const changedHeroes = previousLeader ? [hero, previousLeader] : [hero];
  sendHeroProps(context, changedHeroes);
  return {
    previousLeader,
    heroStatus: Object.fromEntries(changedHeroes.map((changed) => [changed.uid, heroStatus(player, changed)])),
  };
}

/** The player gives a troop type to a hero, or takes it away (`armyUid` 0). */
on('ProtoHero_HeroBindArmyReq', ({ heroUid, armyUid }, context) => {
  const { player } = context;
  const hero = heroOf(player, heroUid);
  const troop = armyUid ? troopId(player, Number(armyUid)) : 0;
  need(!troop || troopsOf(player)[troop]);
  const { previousLeader, heroStatus } = assignTroop(context, hero, troop);
  return { newHeroUid: heroUid, newArmyUid: armyUid, oldHeroUid: previousLeader?.uid ?? 0, heroStatus };
});

/** Saves the player's team for a battle type. */
on('ProtoCampaign_CampaignBatsetupReq', ({ type, heroStr }, context) => {
  const previousTeam = teamOf(context.player, type);
  const team = saveTeam(context, type, heroStr);
  passTroopsOn(context, membersOf(previousTeam), membersOf(team));
  return { type, heroStr: team };
});

/**
 * Gives the troops of heroes who have left a team to members without troops. Heroes who still belong to any team or
 * group keep theirs. Called after the new `team` was saved. Teams are lists of hero uids.
 */
function passTroopsOn(context: Context, previousTeam: readonly string[], team: readonly string[]): void {
  const { player } = context;
  const heroes = heroesOf(player);
  const groups = Object.values(groupsOf(player).all).map((group) => group.heroes);
  const heroesInTeams = new Set([...Object.values(teamsOf(player)), ...groups].flatMap(membersOf));
  const idleLeaders = previousTeam.filter((uid) => heroes[uid]?.troop && !heroesInTeams.has(uid));
  for (const uid of team) {
    const member = heroes[uid];
    if (member.troop || !idleLeaders.length) continue;
    const { troop } = heroes[idleLeaders.shift()!];
    const { heroStatus } = assignTroop(context, member, troop);
    context.push('ProtoHero_HeroUpdateStatusReq', { heroStatus });
  }
}
