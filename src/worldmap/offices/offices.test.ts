/*
 * Checks the rules for challenges, the record of who holds which office, and the grouping of
 * cities by office type. The first and last tests call plain functions on literal input. The
 * middle one feeds server replies to CityLogic and then reads the shared CityData instance.
 */
import { expect, it, vi } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { decode } from '../../proto/Proto';
import { CityData } from '../CityData';
import { CityLogic } from '../CityLogic';
import { isPostWon, OfficeAction, readOutcome } from '../seatRules';
import { ALL_CITIES, groupCities } from './cityGroups';

// Vitest hoists this mock above the imports, so CityLogic gets the stub and no test sends a
// request.
vi.mock('../../core/Requests', () => ({ Requests: { send: () => true } }));

/**
 * Report 0 marks a fight that did not take place, hence the nonzero default.
 */
const fight = (won: number, report = 77) => `heroes,heroes,${won},${report}`;

// Unreadable entries count in `count` but not in the majority: with an empty entry in between,
// four entries remain, and two wins of three readable fights exceed 1.5. One win of two is not
// more than half.
it.each([
  ['one victory of two', [fight(1), fight(0)], 2, false],
  ['a third fight that did not take place', [fight(0), fight(1), fight(0, 0)], 2, false],
  ['five victories and an empty entry at the end', [1, 1, 1, 1, 1].map((won) => fight(won)).concat(''), 5, true],
  ['an empty entry in between', [fight(0), '', fight(1), fight(1)], 4, true],
  ['two of three', [fight(1), 'too,short', fight(0), fight(1)], 4, true],
])('reads the outcome of a challenge: %s', (_what, fights, count, isWon) => {
  const outcome = readOutcome(['7,Anna,8,Boris,1700000000000,0', ...fights].join(';'));
  expect(outcome.attacker).toBe(7);
  expect(outcome.fights).toHaveLength(count);
  expect(isPostWon(outcome.fights)).toBe(isWon);
});

// A move arrives as two changes, one per seat. With the new post first, emptying the old seat must
// not erase the entry just written for the new one.
it.each([
  ['the new post first', [1, 0]],
  ['the old post first', [0, 1]],
])('finds the new seat of an officer who has moved, if the server sends %s', (_what, order) => {
  Object.assign(ManageBasis, { CharData: { playerUid: 7, time: 1000 }, CityData: CityData.inst });
  const unit = (uid: number) =>
    Object.assign(decode('ProtoCityPos.CityPosUnit', new Uint8Array()), { playerUid: BigInt(uid) });
  const reply = (fields: object) => Object.assign(decode('ProtoCityPos.CityPosCommonResp', new Uint8Array()), fields);
  CityLogic.recvCityPosCommon(
    reply({ type: OfficeAction.ALL, cityInfos: [{ cityId: 1, grace: 0, units: [unit(8), unit(0)] }] }),
  );
  // Player 0 stands for an empty seat and must not get an entry of his own, which the size check
  // below confirms.
  const changes = [
    { index: 0, unit: unit(0) },
    { index: 1, unit: unit(8) },
  ];
  for (const at of order)
    CityLogic.recvCityPosCommon(reply({ type: OfficeAction.SEAT_CHANGED, cityId: 1, ...changes[at] }));
  expect(CityData.inst.AllPlayerInfoMap.get(8)).toEqual({ cityId: 1, index: 1 });
  expect(CityData.inst.AllPlayerInfoMap.size).toBe(1);
});

// The expected keys are one below the last digit of the post ids: 107 belongs to key 6. City 2 has
// two posts ending in 9 but appears once under key 8.
it('lists every city once under each type of its posts, and cities with a favour first', () => {
  const cities = [
    { id: 1, officerid: '107,109' },
    { id: 2, officerid: '207,209,109' },
    { id: 3, officerid: '103' },
  ];
  const groups = groupCities(cities, (id) => id === 2);
  expect(groups.get(ALL_CITIES)).toEqual([2, 1, 3]);
  expect(groups.get(6)).toEqual([2, 1]);
  expect(groups.get(8)).toEqual([2, 1]);
  expect(groups.get(2)).toEqual([3]);
});
