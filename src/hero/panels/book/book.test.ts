/*
 * Exercises the picture cards without a server: `own` fakes one hero and the level of its card,
 * requests land in `sent`, and replies are fed in through `recvUpgrade`. The tests go from the
 * state rule alone, through the upgrade popup, to the book and its scroll position. The panels are
 * started once and shared, so each test calls `own` first to set the hero and the activated cards.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../../core/FunctionManage';
import { PanelManageIdx as Idx } from '../../../core/PanelManageIdx';
import { openPanel } from '../../../core/openPanel';
import { catchRequests, sent } from '../../../core/testing/sentRequests';
import { ManageBasis } from '../../../core/ManageBasis';
import type { World } from '../../../engine/testing/headless';
import type { UiList } from '../../../engine/ui/UiList';
import { Proto } from '../../../proto/Proto';
import { childAt, isShown, loadPanelCode, pageOf, startPanels, viewOf } from '../../../ui/framework/testing/panels';
import { CharData } from '../../../player/CharData';
import { PanelManage } from '../../../ui/framework/PanelManage';
import '../../../ui/widgets/register';
import { HeroData } from '../../heroes/HeroData';
import { PictureBookLogic } from '../../pictures/PictureBookLogic';
import { CardState, stateOf } from '../../pictures/pictureCards';
import '../register';

const HERO = 1001;
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  Object.assign(ManageBasis, {
    DataStatistics: { OpenPanel: () => {}, ClosePanel: () => {} },
    SdkProcess: { sdkInterceptPanel: () => false },
  });
  catchRequests();
});

/** Makes the player own the hero with `star` stars. Without `level`, the hero's picture card is not activated. */
function own(star: number, level?: number): void {
  // Other ids give undefined, so the player owns no hero but this one.
  vi.spyOn(HeroData, 'getHeroById').mockImplementation(
    (id) => (id === HERO ? { uid: 7, id, star } : undefined) as never,
  );
  vi.spyOn(HeroData, 'HeroUidToId').mockReturnValue(HERO);
  // A missing entry, not level 0, means that the card is not activated.
  PictureBookLogic.HeroActive = level === undefined ? {} : { [HERO]: level };
}

// In the last case the picture has fewer levels than the hero has stars, yet nothing is possible:
// the stars are not the only limit.
it.each([
  [1, undefined, CardState.CAN_CREATE],
  [6, 5, CardState.CAN_UPGRADE],
  [6, 6, CardState.NO_ACTION],
  [12, 10, CardState.NO_ACTION],
])('a hero with %i stars and a picture of level %s', (star, level, state) => {
  own(star, level);
  expect(stateOf(1, HERO)).toBe(state);
});

it('a card is activated and upgraded up to the star of its hero; replies to other cards change nothing', () => {
  own(1);
  openPanel(Idx.PICTRUESINGLEPROP, { type: 1, id: HERO });
  const view = viewOf(Idx.PICTRUESINGLEPROP);
  childAt(view, 'btn_jh').dispatch('click');
  const { API } = Proto;
  expect(sent.at(-1)).toEqual([API.ProtoHero_HeroUpgradePictureReq, { type: 1, uid: 7 }]);
  // Holds for one call: the reply about uid 8 maps to hero 1002, later ones map to 1001 again.
  vi.mocked(HeroData.HeroUidToId).mockReturnValueOnce(1002);
  PictureBookLogic.recvUpgrade({ type: 1, uid: 8n, star: 1 });
  expect(pageOf(view, 'c_btnc')).toBe(0);
  PictureBookLogic.recvUpgrade({ type: 1, uid: 7n, star: 1 });
  expect([isShown(Idx.PICTRUESINGLEPROP), pageOf(view, 'c_btnc')]).toEqual([true, 1]);
  // After star 1 a further upgrade was still possible; after star 2 none is, so `onReply` closes
  // the window.
  PictureBookLogic.recvUpgrade({ type: 1, uid: 7n, star: 2 });
  expect(isShown(Idx.PICTRUESINGLEPROP)).toBe(false);
});

it('the book opens at the first hero whose card can be activated', () => {
  own(1);
  vi.spyOn(CharData, 'getResValue').mockReturnValue(0);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  openPanel(Idx.PICTRUEBOOK);
  world.advance(50);
  const card = PanelManage.inst.getPanelById(Idx.PICTRUEBOOK)!.getGuideGetActItem()!;
  // `drawCard` uses the state itself as the page of "c_jh", so both can be compared directly.
  expect([childAt(card, 'text_name').text, pageOf(card, 'c_jh')]).toEqual(['Leandros', CardState.CAN_CREATE]);

  const list = childAt(viewOf(Idx.PICTRUEBOOK), 'list_Herospine') as UiList;
  // Leaves the top of the list, since a wrong jump could go unnoticed at row 0.
  list.scrollToView(list.numItems - 1);
  world.advance(50);
  const leafed = list.getFirstChildInView();
  list.rowAt(leafed)!.dispatch('click');
  // Hiding reports 0 upgrades to the listeners of `HERO_PICPROP_CLOSE`, as no reply has come.
  PanelManage.inst.hidePanel(Idx.PICTRUESINGLEPROP);
  world.advance(1000);
  // Closing a card without an upgrade must not scroll the list.
  expect([leafed > 0, list.getFirstChildInView()]).toEqual([true, leafed]);
});
