import { reputationStage } from '../../src/player/rules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { attributesOf, EXPERIENCE, LEVEL, POWER } from '../player/attributes';
import { OWN_REALM } from '../field/realms';
import { framesOf } from '../player/frames';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { warHeroOf } from '../cities/warHeroes';
import { LEVEL_RANKING, POWER_RANKING, rankBy } from '../core/Standings';
import { row, table } from '../core/tables';
import { breakingRanksOf } from '../modes/breakingRanks';
import { countClearedCities } from '../campaign/campaign';
import { endlessTrialOf } from '../modes/endlessTrial';
import { rankOfPlayer } from '../profile/military';
import { reputationOf } from '../profile/reputation';
import { strongestOf, teamPower } from '../heroes/heroPower';

// The rule of each ranking of players: their scores, and what clients show beside their names. Only the power ranking
// contains every player: the others take names, pictures and levels from it.

/** A player's score, most important value first, and the columns that the ranking shows beside his name. */
interface Entry {
  score: number[];
  columns: (string | number)[];
  /** Id of the hero that the entry is about, if it is not about the player himself. */
  about?: number;
}

export const WAR_HEROES = 8301;

/** Computes a player's entry for each type of ranking. Null if he does not appear in it. */
export const RANKINGS: Record<number, (player: Player) => Entry | null> = {
  [POWER_RANKING]: (player) => {
    // Power is computed at login and after every reply. Until then, compute it here.
    const power = attributesOf(player)[POWER] || teamPower(player);
    return { score: [power], columns: [power] };
  },
  [LEVEL_RANKING]: (player) => {
    const { [LEVEL]: level, [EXPERIENCE]: experience } = attributesOf(player);
    return { score: [level, experience], columns: [level] };
  },
  103: (player) => {
    const { level, exp } = reputationOf(player);
    return { score: [reputationStage([...table('REPUTATION').values()], level, exp), exp], columns: [level] };
  },
  104: (player) => {
    const { id, exp } = rankOfPlayer(player);
    return { score: [id, exp], columns: [row('MILITARY', id)?.name ?? ''] };
  },
  301: (player) => {
    const { id, power } = strongestOf(player);
    return id ? heroEntry(id, power) : null;
  },
  302: (player) => {
    const [best] = Object.values(heroesOf(player)).sort((a, b) => b.star - a.star);
    return best && heroEntry(best.id, best.star);
  },
  401: (player) => {
    const cities = countClearedCities(player);
    return cities ? { score: [cities], columns: [cities] } : null;
  },
  /** The score begins with the start of the event, so entries of the latest event come first. */
  [WAR_HEROES]: (player) => {
    const { start, kills } = warHeroOf(player);
    return kills ? { score: [start, kills], columns: [kills] } : null;
  },
  502: (player) => {
    const { high } = endlessTrialOf(player);
    return high ? { score: [high], columns: [high] } : null;
  },
  504: (player) => {
    const { layer, beaten } = breakingRanksOf(player);
    return layer > 1 ? { score: [layer, beaten.length], columns: [layer] } : null;
  },
};

const heroEntry = (id: number, score: number): Entry => ({
  score: [score],
  columns: [row('HERO', id)?.name ?? '', score],
  about: id,
});

export type Place = Init<Messages['ProtoActivity.TemplateRank']>;
export type Shown = Pick<Entry, 'columns' | 'about'>;

export const paramOf = (name: string, { columns, about }: Shown): Place => ({
  param: [name, ...columns].join(':'),
  addData: about ? String(about) : '',
});

for (const [type, entryOf] of Object.entries(RANKINGS)) {
  rankBy(Number(type), (player, now) => {
    const entry = entryOf(player);
    if (!entry) return null;
    const { score, columns, about } = entry;
    const { name, icon } = profileOf(player);
    if (Number(type) !== POWER_RANKING) return { score, shown: { columns, about } satisfies Shown, name };
    // The power ranking contains every player. Other rankings take name, picture and level from it.
    const person: Place = {
      playerUid: player.uid,
      icon,
      headFrame: String(framesOf(player, now).worn),
      lv: attributesOf(player)[LEVEL],
      serverId: OWN_REALM,
    };
    return { score, shown: { ...person, ...paramOf(name, entry) }, name };
  });
}
