/*
 * Keeps one `player` object as the logged-in player and changes its uid to act as other players,
 * so values with equal keys can be compared between them.
 */
import { beforeAll, expect, it } from 'vitest';
import { storage } from '../engine/Storage';
import { startHeadless } from '../engine/testing/headless';
import { GameLocalStorage } from './GameLocalStorage';
import { ManageBasis } from './ManageBasis';
import { partOf } from './testing/partOf';

const player = { m_playerUid: 0, lv: 5 };

beforeAll(() => {
  startHeadless();
  ManageBasis.CharData = partOf(player);
});

it('stores values for each player separately, and can remove those of one player', () => {
  GameLocalStorage.setItem('music', '1');
  player.m_playerUid = 7;
  expect(GameLocalStorage.getItem('music')).toBeNull();
  GameLocalStorage.setItem('music', '2');
  GameLocalStorage.setJSON('seen', { a: 1 });
  player.m_playerUid = 8;
  GameLocalStorage.setItem('music', '3');
  // The write under uid 0 is stored but does not enter the key list. `music` is listed because
  // player 7 wrote it too.
  expect([storage.getText('UID0_music'), storage.getText('UID7_music'), storage.getJson('AllKeyName')]).toEqual([
    '1',
    '2',
    { music: 1, seen: 1 },
  ]);
  // `force` has no effect until `isPlatformDebug` is true. After that, level 5 still keeps the
  // values unless `force` is passed.
  GameLocalStorage.clearByPlayerUid(7, true);
  GameLocalStorage.isPlatformDebug = true;
  GameLocalStorage.clearByPlayerUid(7);
  expect(storage.getText('UID7_music')).toBe('2');
  GameLocalStorage.clearByPlayerUid(7, true);
  expect([storage.getText('UID7_music'), storage.getText('UID7_seen'), GameLocalStorage.getItem('music')]).toEqual([
    null,
    null,
    '3',
  ]);
});
