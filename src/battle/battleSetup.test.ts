/*
 * Sends a sample setup through encoding, decoding and `battleSetup`, then checks that the battle
 * engine computes the same result as for the original setup.
 */
import { expect, it } from 'vitest';
import { decode, encode } from '../proto/codec';
import { battleSetup } from './battleSetup';
import { runBattle } from './sim/runBattle';
import { battleTables, sampleSetup } from './testing/sampleBattle';

it('gives the same result for a setup that was encoded and decoded', () => {
  const setup = sampleSetup({ seed: 8, heroes: 3, waves: 2, special: true });
  // The second wave must come back as undefined: a 0 would mean no damage at all.
  delete setup.defBaseArr[1].dmgRate;
  const received = battleSetup(
    decode('ProtoCampaign.CampaignBatValidResp', encode('ProtoCampaign.CampaignBatValidResp', setup)),
  );
  expect(received.atkInfos[0].heroInfo).toMatchObject({ heroUid: '1000', star: 3, rank: 0, name: '' });
  expect(received.defBaseArr.map((base) => base.dmgRate)).toEqual([10000, undefined]);
  expect(runBattle(received, battleTables()).result).toBe(runBattle(setup, battleTables()).result);
});
