/*
 * Sends rename requests to a small world with two real and twenty computer players, and checks the
 * names table that ships with the game. The first test is one long sequence: each accepted name
 * changes what is reserved, so later expectations depend on the earlier calls.
 */
import { expect, it } from 'vitest';
import { answerOf } from '../testing/answerOf';
import { worldOf } from '../testing/worldOf';
import { Context } from '../core/Context';
import { Player } from '../core/Player';
import { table } from '../core/tables';
import { nameOf } from '../lords/names';
import { profileOf } from '../player/profile';
import { tutorialOf } from '../player/tutorial';
import './tutorialRequests';

const TAKEN_TEXT = 105206;
const WRONG_SIGNS_TEXT = 105208;

it('gives each name to one player only, and refuses names that look the same', () => {
  const players = ['anna@example.org', 'b'].map(
    (account, i) => new Player({ uid: 7 + i, account, created: 0, slices: {} }),
  );
  const server = worldOf(() => players, { computerPlayers: 20, tutorial: true });
  // An accepted name sets `named`, so the helper resets it before each request. With `false`, the
  // change counts as the free first choice.
  const choose = (player: Player, name: string, named = false) => {
    tutorialOf(player, server).named = named;
    return answerOf('ProtoPlayer_PlayerModifyNameReq', { name }, new Context(server, player));
  };
  const [anna, other] = players;
  expect(profileOf(anna).name).toBe('Lord 7');
  expect(choose(anna, 'Anna')).toEqual({ name: 'Anna' });
  // A change to another name costs a card, which she does not have.
  expect([choose(anna, 'Anna', true), choose(anna, 'Livia', true)]).toEqual([{ name: 'Anna' }, expect.any(Number)]);
  // The reserved key "anna" stays the same, but it belongs to her own uid and so does not block
  // her.
  expect(choose(anna, 'ANNA')).toEqual({ name: 'ANNA' });
  for (const [name, refusal] of [
    ['anna', TAKEN_TEXT],
    ['\uff21nna', TAKEN_TEXT],
    [nameOf(3), TAKEN_TEXT],
    ['An\u200bna', WRONG_SIGNS_TEXT],
    ['\u0410nna', WRONG_SIGNS_TEXT],
    ['\u202eannA', WRONG_SIGNS_TEXT],
    ['\u3164\u3164\u3164\u3164', WRONG_SIGNS_TEXT],
    ['\u13aanna', WRONG_SIGNS_TEXT],
    ['\u0301\u0301\u0301\u0301', WRONG_SIGNS_TEXT],
    ['Lord 7', WRONG_SIGNS_TEXT],
  ] as const)
    expect(choose(other, name), JSON.stringify(name)).toBe(refusal);
  choose(anna, 'Annabel');
  expect(choose(other, 'AnnabeI')).toBe(TAKEN_TEXT);
  for (const name of ['Annabei', 'Анна', 'Αννα', '安娜Anna', 'أنّا', 'ธนินท์'])
    expect(choose(other, name)).toEqual({ name });
  // A player may keep his name, even if newer rules forbid it.
  profileOf(other).name = '\u13aanna';
  // Keeping a name needs `named` to be true, since the shortcut before the checks applies only
  // then.
  expect(choose(other, '\u13aanna', true)).toEqual({ name: '\u13aanna' });
  choose(anna, 'Livia');
  // Each player holds one reserved key, so "anna" became free when its owner moved on.
  expect(choose(other, 'Anna')).toEqual({ name: 'Anna' });
});

it('keeps all names free that the client offers to new players', () => {
  const rows = [...table('RANDOM_NAME').values()];
  const [first, second, third] = (['nameSec1', 'nameSec2', 'nameSecM3'] as const).map((part) =>
    rows.map((row) => row[part]).filter(Boolean),
  );
  // Every combination of the three parts is built, since the client may join any of them.
  const known = new Set(first.flatMap((one) => second.flatMap((two) => third.map((three) => one + two + three))));
  const lords = Array.from({ length: 2000 }, (_, i) => nameOf(i));
  expect(lords.filter((name) => known.has(name))).toEqual([]);
});
