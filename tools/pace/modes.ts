import { eternalTowerOf } from '../../server/modes/eternalTower';
import { hunterOf } from '../../server/modes/monsterHunt';
import { sendQuarryResult } from '../../server/field/quarries';
import { MASTER } from '../../src/pve/monsterHunt/hunterRules';
import { removeSite, siteAt } from '../../server/field/sites';
import { isOpen } from '../../server/player/functions';
import { heroesByPower } from '../../server/heroes/heroes';
import { row, table } from '../../server/core/tables';
import { strongestTeam } from '../../server/heroes/teams';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { cellOfKey } from '../../src/fieldmap/grid';
import { nextStage } from '../../src/pve/west/westRules';
import type { Lord } from './Lord';

const exists = (stage: number) => !!row('FB_WEST', stage);

/** One day of the western campaign: sweeps, buffs, and the hardest boss that he can beat. */
function west(lord: Lord): void {
  const info = () => lord.ask('ProtoCampaign_CampaignGetFbWestReq', {})!;
  const run = () => {
    lord.ask('ProtoCampaign_CampaignSweepFbWestReq', {});
    for (;;) {
      for (let type = 3; type >= 0;) if (!lord.ask('ProtoCampaign_CampaignBuyFbWestBuffReq', { type })) type--;
      const stage = nextStage(info().nfloor.at(-1)?.id ?? 0, exists, true);
      if (![3, 2, 1].some((boss) => lord.battle(BattleType.COMBAT_TYPE_ZSXY, 100 * stage + boss))) return;
    }
  };
  run();
  if (lord.ask('ProtoCampaign_CampaignResetFbWestReq', {})) run();
  const heroes = heroesByPower(lord.player).map(({ hero }) => hero.uid);
  const chapters = Math.floor(nextStage(info().hfloor.at(-1)?.id ?? 0, exists, true) / 100) - 1;
  for (let chapter = chapters, i = 0; chapter > 0; chapter--, i += 5)
    lord.ask('ProtoCampaign_CampaignSetFbWestTeamsReq', { teams: [chapter, ...heroes.slice(i, i + 5)].join(':') });
}

/** His strongest team climbs as long as it wins. */
function tower(lord: Lord): void {
  const { player } = lord;
  lord.ask('ProtoCampaign_CampaignSaveTowerForeverHeroReq', { index: 1, heroStr: strongestTeam(player) });
  for (;;) {
    const { layer, position } = eternalTowerOf(player).teams[1];
    const above = layer ? layer - 1 : table('TOWER_FOREVER').size;
    const tries = [position, position - 1, 1].map((place) => ({
      type: BattleType.COMBAT_TYPE_TOWER,
      instId: 1,
      params: `${above},${place}`,
    }));
    tries.find((battle) => lord.ask('ProtoCampaign_CampaignBatValidReq', battle));
    if (eternalTowerOf(player).teams[1].layer === layer) return;
  }
}

/** He goes for whomever his strongest team can beat, and for the master when it is time. */
function hunt(lord: Lord): void {
  const { player, server } = lord;
  lord.ask('ProtoPlayerMonsterHunter_PlayerMonsterHunterGetMonsterHunterReq', {});
  const order = [MASTER, 0, 1, 2];
  for (let tries = 0; tries < 20; tries++) {
    lord.ask('ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshMonsterHunterReq', { refreshType: 2 });
    const index = order.find((slot) =>
      lord.ask('ProtoPlayerMonsterHunter_PlayerMonsterHunterSummonMonsterReq', { index: slot }),
    );
    if (index === undefined) return;
    const { cell, power } = hunterOf(player).slots[index];
    const { quarry } = siteAt(server, cellOfKey(cell))!;
    // Wounds of a master stay until the next team comes.
    if (lord.power * (index === MASTER ? 1.5 : 1) < power) continue;
    removeSite(server, cell);
    sendQuarryResult(server, quarry!, true);
  }
}

interface Mode {
  id: FunctionManageIdx;
  play(lord: Lord): void;
  /** How far he is. */
  reached(lord: Lord): string;
}

export const modes: Record<string, Mode> = {
  hunt: {
    id: FunctionManageIdx.INSTANCE_GWLR,
    play: hunt,
    reached: ({ player }) => `level ${hunterOf(player).level}`,
  },
  tower: {
    id: FunctionManageIdx.HOME_TOWER,
    play: tower,
    reached: ({ player }) => `layer ${eternalTowerOf(player).teams[1]?.layer ?? 0}`,
  },
  west: {
    id: FunctionManageIdx.INSTANCE_ZSXY,
    play: west,
    reached(lord) {
      const { hfloor, hstar } = lord.ask('ProtoCampaign_CampaignGetFbWestReq', {})!;
      return `${hfloor.at(-1)?.id ?? 0} (${hstar} stars)`;
    },
  },
};

export function playModes(lord: Lord): void {
  for (const { id, play } of Object.values(modes)) if (isOpen(lord.player, id)) play(lord);
}

export const reachedIn = (lord: Lord): string =>
  Object.entries(modes)
    .filter(([, { id }]) => isOpen(lord.player, id))
    .map(([name, { reached }]) => `${name} ${reached(lord)}`)
    .join(', ');
