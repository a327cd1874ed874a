import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { heroesOf } from './heroes';
import { troopId } from '../troops/troops';
import { kindOf, newPhantom, phantomCards, phantomRecord, skinOf } from './phantoms';
import { need } from '../core/Refusal';
import { setting, table } from '../core/tables';
import { sendHeroRecords } from './heroUpdates';
import { troopUpdate } from './troopRecords';
import { SKIN_REWARD, UNUSED } from './phantomRequests';
import { SkinKind } from '../../src/core/SkinKind';

// The player merges two phantom cards of the same quality. With some luck he gets a card of the next quality; otherwise
// he keeps only the first one. Phantom cards change the look of a hero or troop type.

/** Types of rows in `HERO_SkIN_RULE`. */
const HERO_SKINS = 1;
const TROOP_SKINS = 2;

/** Chooses a random skin of this quality. Skins with a higher `weight` are more likely. */
function drawSkin(type: number, quality: number): number {
  const rules = [...table('HERO_SkIN_RULE').values()].filter((rule) => rule.type === type && rule.quality === quality);
  let luck = Math.random() * rules.reduce((sum, rule) => sum + rule.weight, 0);
  return (rules.find((rule) => (luck -= rule.weight) < 0) ?? rules.at(-1))?.skinid ?? 0;
}

/**
 * Merges two cards of the same quality. If this succeeds, the player gets a card of the next quality; otherwise he
 * keeps only the first one.
 */
on('ProtoPlayer_PlayerActivatePhantomBodyReq', ({ phantomBodyId }, context) => {
  const cards = phantomCards(context.player);
  const [first, second] = phantomBodyId.map((uid) => cards[String(uid)]);
  need(first && second && first !== second && phantomBodyId.length === 2);
  const isTroop = kindOf(first) === SkinKind.TROOP;
  const { quality } = skinOf(first);
  need(isTroop === (kindOf(second) === SkinKind.TROOP) && quality === skinOf(second).quality, Text.ONE_QUALITY);
  const chance = chanceToReach(quality + 1);
  const skin = chance ? drawSkin(isTroop ? TROOP_SKINS : HERO_SKINS, quality + 1) : 0;
  need(skin);
  const wearers = [first.wearer, second.wearer].filter(Boolean);
  const isSuccess = Math.random() * 10000 < chance;
  delete cards[second.uid];
  if (isSuccess) delete cards[first.uid];
  if (isSuccess) context.given.push(`${SKIN_REWARD}:${skin}:1`);
  const card = isSuccess ? newPhantom(context.player, skin) : Object.assign(first, UNUSED);
  sendWearers(context, [...new Set(wearers)]);
  return { isSuccess: Number(isSuccess), phantomBodyInfo: phantomRecord(card) };
});

/** Chance, in ten-thousandths, that two cards merge into one of this quality. The setting has "quality:chance,…". */
function chanceToReach(quality: number): number {
  const chances = setting(Setting.PHANTOM_CHANCES)
    .split(',')
    .map((entry) => entry.split(':').map(Number));
  return Number(chances.find(([reached]) => reached === quality)?.[1]);
}

/** Sends the heroes and troop types that have lost a card. */
function sendWearers(context: Context, uids: readonly number[]): void {
  const { player } = context;
  const heroes = heroesOf(player);
  const heroWearers = uids.filter((uid) => heroes[uid]).map((uid) => heroes[uid]);
  const troopWearers = uids.filter((uid) => !heroes[uid]).map((uid) => troopId(player, uid));
  if (heroWearers.length) sendHeroRecords(context, heroWearers);
  if (troopWearers.length) context.push('ProtoBarracks_BarracksUpdateSoldierReq', troopUpdate(player, troopWearers));
}
