import { artifactOf, acceptsKind, SITES, MAX_STONE_LEVEL } from '../../src/court/artifactRules';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { row } from '../core/tables';
import { artifactsOf, isArtifactOpen } from './ownArtifacts';
import { updateHeroes } from './artifacts';

// Stones in the sockets of artifacts. The id of a socket ("site") is that of its artifact plus its number: 101 to 106
// for artifact 100. A stone gets stronger when the player merges others of its kind into it.

function acceptsStone(player: Player, site: number, kind: number): boolean {
  return isArtifactOpen(player, site) && acceptsKind(row('TEMPLE_WEAPON', site)?.itype, kind);
}

on('ProtoWeapon_WeaponInlayReq', ({ site, stoneUid }, context) => {
  const { sites, stones } = artifactsOf(context.player);
  const uid = Number(stoneUid);
  need(SITES.includes(site % 100) && isArtifactOpen(context.player, artifactOf(site)));
  if (uid) {
    need(stones[uid] && !Object.values(sites).includes(uid) && acceptsStone(context.player, site, stones[uid].kind));
  } else need(sites[site]);
  sites[site] = uid;
  return updateHeroes(context);
});

/** Puts the best unused stone into each socket that is empty or has a weaker one. */
on('ProtoWeapon_WeaponOnKeyInlayReq', ({ weaponId }, context) => {
  const { sites, stones } = artifactsOf(context.player);
  need(weaponId % 100 === 0 && isArtifactOpen(context.player, weaponId));
  for (const site of SITES.map((one) => weaponId + one)) {
    const set = new Set(Object.values(sites));
    const [best] = Object.entries(stones)
      .filter(([uid, { kind }]) => !set.has(Number(uid)) && acceptsStone(context.player, site, kind))
      .sort(([, a], [, b]) => b.level - a.level || a.kind - b.kind);
    if (best && best[1].level > (stones[sites[site]]?.level ?? 0)) sites[site] = Number(best[0]);
  }
  return updateHeroes(context);
});

/**
 * Merges stones into another stone of the same kind, which gets all their experience. Surplus experience counts towards
 * its next level.
 */
on('ProtoWeapon_WeaponSwallowReq', ({ masterStone, deputyStone }, context) => {
  const { sites, stones } = artifactsOf(context.player);
  const target = stones[Number(masterStone)];
  const melted = [...new Set(deputyStone.map(Number))];
  const set = new Set(Object.values(sites));
  need(target && set.has(Number(masterStone)) && target.level < MAX_STONE_LEVEL && melted.length);
  need(melted.every((uid) => stones[uid]?.kind === target.kind && !set.has(uid)));
  for (const uid of melted) {
    target.exp += stones[uid].exp + (row('TEMPLE_STONELv', stones[uid].level)?.exp1 ?? 0);
    delete stones[uid];
  }
  for (let next; (next = row('TEMPLE_STONELv', target.level + 1)) && target.exp >= next.exp;) {
    target.exp -= next.exp;
    target.level++;
  }
  return updateHeroes(context);
});
