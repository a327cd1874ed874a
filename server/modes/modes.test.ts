import { expect, it } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { mapRowId } from '../../src/pve/treasureHunt/huntRules';
import type { RequestName } from '../../src/proto/Proto';
import './breakingRanks';
import './endlessTrial';
import './expedition';
import './heroTrials';
import './provingGround';
import './treasureHunt';
import './westernCampaign';
import { heroes } from '../heroes/heroes';
import { teams } from '../heroes/teams';
import { fighter } from '../testing/fighter';

type Lord = ReturnType<typeof fighter>;

interface Mode {
  type: BattleType;
  info: RequestName;
  /** The first battle, after what has to be done before it. */
  first(lord: Lord): [instId: number, params?: string];
  /** Whoever has lost there cannot fight on with the same heroes. */
  keepsWounds?: boolean;
}

const modes: Record<string, Mode> = {
  'trials of heroes': {
    type: BattleType.COMBAT_TYPE_FB_YXSL,
    info: 'ProtoCampaign_CampaignGetHeroTrialsInfoReq',
    first: () => [101],
  },
  'proving ground': {
    type: BattleType.COMBAT_TYPE_FB_JDZY,
    info: 'ProtoCampaign_CampaignClassicInstanceInfoReq',
    first({ ask }) {
      const { chaptersInfo } = ask('ProtoCampaign_CampaignClassicInstanceInfoReq').reply;
      return [100 * chaptersInfo.find(({ open }: { open: number }) => open).id + 1];
    },
  },
  'endless trial': {
    type: BattleType.COMBAT_TYPE_FB_WJSL,
    info: 'ProtoCampaign_CampaignEndlessInfoReq',
    first: () => [1],
  },
  'breaking the ranks': {
    type: BattleType.COMBAT_TYPE_FB_BZLL,
    info: 'ProtoCampaign_CampaignArmyCopyInfoReq',
    first: () => [1],
  },
  'western campaign': {
    type: BattleType.COMBAT_TYPE_ZSXY,
    info: 'ProtoCampaign_CampaignGetFbWestReq',
    first: () => [10101],
  },
  'expedition of valour': {
    type: BattleType.COMBAT_TYPE_FB_YXYZ,
    info: 'ProtoCampaign_CampaignHeroExpeditionInfoReq',
    first: () => [0],
    keepsWounds: true,
  },
  'treasure hunt': {
    type: BattleType.COMBAT_TYPE_XUNBAO,
    info: 'ProtoCampaign_CampaignExplorationFbReq',
    first({ ask, player }) {
      const team = Object.keys(heroes(player)).slice(0, 5).join();
      ask('ProtoCampaign_CampaignExplorationCreTeamReq', { teamArrStr: `${team}:-1:-1` });
      return [2, `${mapRowId(1, 1)},1`];
    },
    keepsWounds: true,
  },
};

it.each(Object.entries(modes))('%s: a cut line loses nothing, a defeat only time', (_name, mode) => {
  const lord = fighter();
  const [instId, params = ''] = mode.first(lord);
  const info = () => lord.ask(mode.info).reply;
  const enter = () => lord.ask('ProtoCampaign_CampaignBatValidReq', { type: mode.type, instId, params }).refused;
  const fight = () => lord.fight(mode.type, instId, params);
  const train = (level: number, star: number) => {
    for (const hero of Object.values(heroes(lord.player))) Object.assign(hero, { level, star });
  };
  const before = info();
  // The line is cut before the battle's end is told.
  expect(enter()).toBeUndefined();
  expect(info()).toEqual(before);
  if (!mode.keepsWounds) {
    // One beginner alone.
    train(1, 1);
    teams(lord.player)[mode.type] = `${Object.keys(heroes(lord.player))[0]},-1,-1,-1,-1,-1`;
    expect(fight()).toBe(0);
    delete teams(lord.player)[mode.type];
    train(100, 10);
  }
  expect(fight()).toBeGreaterThan(0);
  expect(info()).not.toEqual(before);
});
