/*
 * Draws ranking rows and the winner panel on created components, then reads back controller pages,
 * texts and the portrait url. The panels must be started before a component is created.
 */
import { beforeAll, expect, it } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { pageOf, startPanels } from '../framework/testing/panels';
import { drawPlaceLook, showWinner } from './rankingParts';

// drawPlaceLook takes this class from ManageBasis.classes when it runs, so rows with a portrait
// need it registered first.
Object.assign(ManageBasis.classes, { PlayerHeadFrameLogic });

beforeAll(() => void startPanels());

// The initial is set even under a portrait: "Ann" gives "A" on the portrait page. "[WLF]aldric"
// loses its tag, then "a" becomes "A".
it.each([
  ['the first place', { rank: 1, name: '[WLF]aldric' }, 'first', 'initial', 'A'],
  ['a first place that nobody holds', { rank: 1 }, 'plain', 'none', ''],
  ['a legion that draws its own flag', { rank: 1, isHeld: true }, 'first', 'none', ''],
  ['the player in the list', { rank: 2, portrait: 'own' }, 'listed', 'portrait', ''],
  ['the player in the row below the list', { rank: 1, portrait: 'own', isOwnRow: true }, 'own', 'portrait', ''],
  ['the player without a rank', { rank: 0, portrait: 'own', isOwnRow: true }, 'unranked', 'portrait', ''],
  ['another player', { rank: 4, name: 'Ann', portrait: '1001:0' }, 'plain', 'portrait', 'A'],
])('marks %s', (_, place, look, face, initial) => {
  const part = UiPackage.createComponent('Common/rank_place') as UiOf<'Common/rank_place'>;
  drawPlaceLook(part, place);
  // Pages are indexes, so both arrays must keep the order of the enums Look and Face.
  const shown = [
    ['plain', 'first', 'listed', 'own', 'unranked'][pageOf(part, 'c_look')],
    ['none', 'portrait', 'initial'][pageOf(part, 'c_face')],
    part.getChild('text_initial').text,
  ];
  expect(shown).toEqual([look, face, initial]);
});

it('shows the winner, and nothing of him when the next ranking is empty', () => {
  const panel = UiPackage.createComponent('Common/rank_winner') as UiOf<'Common/rank_winner'>;
  const shown = () => [pageOf(panel, 'c_kind'), panel.getChild('text_name').text, panel.getChild('lod_lord').url];
  showWinner(panel, { name: 'Ann', score: 7, portrait: '1002:1' });
  expect(shown()).toEqual([0, 'Ann', expect.stringContaining('1002')]);
  // Reusing the same panel proves that the old name and url are cleared; page 3 is Winner.NOBODY.
  showWinner(panel, null);
  expect(shown()).toEqual([3, '', '']);
});
