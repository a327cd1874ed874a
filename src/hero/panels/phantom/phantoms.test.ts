/*
 * Runs the phantom card windows without a real screen or server and checks the sorting, the drawn
 * pages and the requests that taps cause. `deal` sets up the player's cards together with two
 * heroes who may wear them; then a test opens a window, taps its parts and compares `sent` with
 * the requests it expects. Windows and boxes appear only once `world.advance` has moved time on,
 * so opening and tapping are separated by it. The tests share one world, the dealt cards, `gold`
 * and `sent`, and `beforeEach` resets these except for the cards, so each test deals its own.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { PlayerGroupsData } from '../../../citywar/PlayerGroupsData';
import { GameEventManager } from '../../../core/GameEventManager';
import { ManageBasis } from '../../../core/ManageBasis';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx as Idx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import type { TextId } from '../../../core/texts';
import { Requests } from '../../../core/Requests';
import { catchRequests, sent } from '../../../core/testing/sentRequests';
import type { World } from '../../../engine/testing/headless';
import type { UiComponent } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import { CharData } from '../../../player/CharData';
import { decode, Proto } from '../../../proto/Proto';
import { PanelManage } from '../../../ui/framework/PanelManage';
import { childAt, loadPanelCode, pageOf, rowOf, startPanels, viewOf } from '../../../ui/framework/testing/panels';
import { MessageBox } from '../../../ui/widgets/MessageBox';
import '../../../ui/widgets/register';
import { TeamAni } from '../../../ui/widgets/TeamAni';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import { CampData } from '../../troops/CampData';
import '../../register';
import { sortedFor, wearerByUid } from './wearers';
import { attributeLines } from '../shared/attributeLines';
import { HeroInfo_Phantom } from './HeroInfo_Phantom';

const { API } = Proto;
const LEANDROS = 1001;
const YUAN_LI = 1006;
/** Ids of skins. Only cavalry can wear `ASHEN`; the others suit any hero. */
const BRONZE = 301;
const WINTER = 302;
const MOONLIT = 303;
const ASHEN = 304;
const MASKED = 306;

let world: World;
/**
 * The stubs read this variable at each call, so a test can make the player poor between a tap and
 * the confirmation.
 */
let gold = 1000;

/**
 * A card and, if it is worn, the uid of its wearer and the place from 1. `[3, MOONLIT, YUAN_LI,
 * 1]` is card 3 at the first place of `YUAN_LI`; without the last two values the card is free.
 */
type Binding = [uid: number, skin: number, wearer?: number, place?: number];

/**
 * Replaces all cards and both heroes. A binding is stored twice, in the card (`bindUid`,
 * `bindTrenchNum`) and in the hero's `phantomInfo`, and both are filled from the same tuple so
 * that they agree. Changes to a hero must follow this call, since it creates new hero objects.
 */
function deal(...cards: Binding[]): void {
  CharData.m_phantomCards = [];
  CharData.takePhantoms(
    cards.map(([uid, skin, wearer = 0, place = 0]) =>
      Object.assign(decode('ProtoPlayer.PhantomBodyInfo', new Uint8Array()), {
        phantomBodyUid: BigInt(uid),
        heroSkinId: BigInt(skin),
        bindUid: BigInt(wearer),
        bindTrenchNum: String(place),
      }),
    ),
  );
  for (const hero of [LEANDROS, YUAN_LI]) {
    const places = [1, 2, 3, 4].map((place) => {
      const card = cards.find(([, , wearer, at]) => wearer === hero && at === place);
      // "place,open,card uid,skin", with zeros for an empty place. Places 1 and 2 are open, 3 and
      // 4 locked: `[1, MASKED, LEANDROS, 1]` gives "1,true,1,306", then "2,true,0,0" and
      // "3,false,0,0".
      return `${place},${place < 3},${card?.[0] ?? 0},${card?.[1] ?? 0}`;
    });
    HeroData.getHero()[hero] = Object.assign(new HeroDataClass(), {
      id: hero,
      uid: hero,
      job: hero === LEANDROS ? 1 : 5,
      potential: 4,
      name: `H${hero}`,
      phantomInfo: places,
    });
  }
}

/** Taps OK in the message box and returns its question; empty if no box is open. */
function confirm(): string {
  // Gives a box that a tap has just asked for time to open. The second step, after the tap on OK,
  // lets its effects happen before the test goes on.
  world.advance(50);
  const [box] = PanelManage.inst.getPanelById(Idx.COMMON_MESSAGEBOX)?.BoxShowMap.values() ?? [];
  if (!box) return '';
  const { text } = box.com.getChild('content');
  box.com.getChild('butn_ok_ltx').dispatch('click');
  world.advance(50);
  return text;
}

const click = (panel: Idx, path: string) => childAt(viewOf(panel), path).dispatch('click');

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels({}, { getResValue: () => gold, gold: 0 });
  vi.spyOn(CharData, 'getResValue').mockImplementation(() => gold);
  catchRequests();
  Object.assign(ManageBasis.classes, { BagData: { inst: { getItemNum: () => 0 } } });
});

// The windows close before `sent` is emptied, because closing the window for making cards can
// itself send a waiting request, which would otherwise count in the next test. `sent` is emptied
// in place, as an imported binding cannot be assigned.
beforeEach(() => {
  PanelManage.inst.hideAllNoMainUI();
  MessageBox.clearAllMessageBox();
  sent.length = 0;
  gold = 1000;
});

it('sorts suitable cards first, then own and free ones, then by quality', () => {
  deal([1, BRONZE], [2, ASHEN], [3, MOONLIT, YUAN_LI, 1], [4, MOONLIT], [5, WINTER, LEANDROS, 1]);
  const wearer = wearerByUid('hero', LEANDROS)!;
  // Card 2 is free but comes last, because only cavalry can wear `ASHEN`. Cards 3 and 4 have the
  // same skin, so it is the other wearer, `YUAN_LI`, who puts card 3 behind.
  expect(sortedFor(wearer, CharData.m_phantomCards).map((card) => Number(card.phantomBodyUid))).toEqual([
    5, 4, 1, 3, 2,
  ]);
});

it('adds the attributes of a skin once for each of its cards', () => {
  // An entry is "attribute_percentage_fixed value", with the percentage in hundredths. Two entries
  // of `atk_150_20` add up to 20 + 20 = 40 and 150 + 150 = 300, which is 3%.
  expect(attributeLines(['atk_150_20', 'atk_150_20', 'maxhp_0_300']).map(({ value }) => value)).toEqual([
    '+40+3%',
    '+300',
  ]);
  // A part that is zero is left out, but if both are zero, "+0" remains so that the line still has
  // a value.
  expect(attributeLines(['atk_125_0', 'def_0_0']).map(({ value }) => value)).toEqual(['+1.25%', '+0']);
  expect(attributeLines([undefined, ''])).toEqual([]);
});

describe('the page', () => {
  // Builds a new page each time, since `deal` replaces the hero object that an earlier page was
  // given.
  const show = () => {
    const page = new HeroInfo_Phantom('hero');
    page.setData(HeroData.getHeroById(LEANDROS));
    return page.m_comBase;
  };
  // Passes the row along with the event. The list of the popup works differently: its handler
  // reads `selectedIndex`, so `choose` below sets that first.
  const press = (view: UiComponent, index: number) =>
    childAt(view, 'list_phantom').event('clickitem', [rowOf(view, 'list_phantom', index)]);

  it('shows the state of each place, and a skill only once for two cards of the same skin', () => {
    deal([1, MASKED, LEANDROS, 1], [2, MASKED, LEANDROS, 2]);
    const view = show();
    // Page 1 is an open place and page 2 a locked one. Both cards have the skin `MASKED`, so the
    // skill list has one entry.
    expect([0, 1, 2, 3].map((index) => pageOf(rowOf(view, 'list_phantom', index), 'c_state'))).toEqual([1, 1, 2, 2]);
    expect([childAt<UiList>(view, 'list_skill').numItems, pageOf(view, 'c_info')]).toEqual([1, 0]);
    deal();
    expect(pageOf(show(), 'c_info')).toBe(1);
  });

  it('opens a locked place for its price, and checks the price again after the confirmation', () => {
    deal();
    const view = show();
    // Index 2 is place 3, the first locked one, hence `trenchNum: 3` in the request.
    press(view, 2);
    confirm();
    expect(sent).toEqual([[API.ProtoHero_OpenHeroPhantomBodyInfoTrenchReq, { heroUid: LEANDROS, trenchNum: 3 }]]);
    press(view, 3);
    // The price could still be paid when the question was asked. With no gold left at the tap on
    // OK, the number of requests stays at one.
    gold = 0;
    confirm();
    expect(sent).toHaveLength(1);
  });
});

describe('choosing a card', () => {
  const open = (place: number, card = 0) => {
    openPanel(Idx.HERO_PHANTOM_POPUP, {
      uid: LEANDROS,
      type: 'hero',
      posId: place,
      cardInfo: card ? CharData.getPhantomCardsByuid(card) : null,
    });
    world.advance(50);
    // The popup opens on the tab of the card's or the wearer's job. The tab with all cards makes
    // its rows match `uids`, which sorts all cards.
    click(Idx.HERO_PHANTOM_POPUP, 'btn_joball');
  };
  // The uids in the order of the rows. The empty text stands for the row "no card", so an index
  // here is also a row number.
  const uids = () => [
    '',
    ...sortedFor(wearerByUid('hero', LEANDROS)!, CharData.m_phantomCards).map((card) => Number(card.phantomBodyUid)),
  ];
  const choose = (uid: number) => {
    const list = childAt<UiList>(viewOf(Idx.HERO_PHANTOM_POPUP), 'list_item');
    list.selectedIndex = uids().indexOf(uid);
    list.event('clickitem');
  };
  // Despite its name, `heroSkinId` carries the uid of the card and not its skin. `isPhantomBody:
  // 1` is `Change.WEAR`.
  const worn = (uid: number, place = 1) => [
    API.ProtoHero_CanHeroPhantomBodyReq,
    { heroUid: LEANDROS, trenchNum: place, heroSkinId: uid, isPhantomBody: 1 },
  ];
  const text = (id: TextId, ...values: unknown[]) => TemplateReader.getLanguageById(id, values);

  it("opens with the cards of the hero's job, or with all cards if there are none", () => {
    const job = (...cards: Binding[]) => {
      deal(...cards);
      openPanel(Idx.HERO_PHANTOM_POPUP, { uid: LEANDROS, type: 'hero', posId: 1, cardInfo: null });
      world.advance(50);
      return pageOf(viewOf(Idx.HERO_PHANTOM_POPUP), 'c_job');
    };
    // `WINTER` alone leaves the tab of job 1 empty, so tab 6 with all cards opens. With `BRONZE`
    // there is a card for that job, and tab 1 opens.
    expect([job([1, WINTER]), job([1, WINTER], [2, BRONZE])]).toEqual([6, 1]);
  });

  it('adds a card that has just been bought, and keeps the selected card', () => {
    deal([1, BRONZE]);
    open(1);
    choose(1);
    CharData.takePhantoms([{ ...CharData.m_phantomCards[0], phantomBodyUid: 2n, heroSkinId: BigInt(MOONLIT) }]);
    world.advance(50);
    const list = childAt(viewOf(Idx.HERO_PHANTOM_POPUP), 'list_item') as UiList;
    // Two cards and the row "no card" make 3 rows. The better `MOONLIT` sorts before `BRONZE`, so
    // card 1 moves from row 1 to row 2, and the selection must follow its uid instead of its row.
    expect([list.numItems, list.selectedIndex]).toEqual([3, uids().indexOf(1)]);
  });

  it('shows how the hero will look with the card', () => {
    const drawn = vi.spyOn(TeamAni.prototype, 'refresh');
    deal([1, WINTER]);
    open(1);
    choose(1);
    // The first argument is the hero's figure. Only the last call counts, because opening the
    // popup has already drawn the default figures.
    expect(drawn.mock.lastCall![0]).toBe(WINTER);
    drawn.mockRestore();
  });

  // Each case has the dealt cards, the uid to wear at place 1, the expected question and the
  // expected page of `c_state`: 0 free, 2 worn by another hero, 4 at another place of the same
  // hero. The question is a function because this table is built before `beforeAll` has loaded
  // anything. Whether the question speaks of taking or exchanging depends on whether place 1
  // already has a card.
  it.each<[string, Binding[], number, () => string, number]>([
    ['a free card at once', [[1, BRONZE]], 1, () => '', 0],
    ["the hero's own card at another place", [[1, BRONZE, LEANDROS, 2]], 1, () => '', 4],
    ["another hero's card in an empty place", [[1, BRONZE, YUAN_LI, 1]], 1, () => text(212132, 'H1006', 'H1001'), 2],
    [
      "another hero's card in exchange for the hero's own",
      [
        [1, BRONZE, YUAN_LI, 1],
        [2, WINTER, LEANDROS, 1],
      ],
      1,
      () => text(212133, 'H1006'),
      2,
    ],
    [
      'a second card of the same skin',
      [
        [1, BRONZE],
        [2, BRONZE, LEANDROS, 2],
      ],
      1,
      () => text(212131),
      0,
    ],
  ])('wears %s', (_what, cards, uid, question, state) => {
    deal(...cards);
    open(1);
    choose(uid);
    expect(pageOf(viewOf(Idx.HERO_PHANTOM_POPUP), 'c_state')).toBe(state);
    click(Idx.HERO_PHANTOM_POPUP, 'btn_on');
    // Without a question the tap has already sent the request, and `confirm` returns an empty
    // text. Otherwise the request follows only after OK.
    expect(confirm()).toBe(question());
    expect(sent).toEqual([worn(uid)]);
  });

  it('sends nothing for an unsuitable card or for the row without a card', () => {
    deal([1, ASHEN]);
    open(1);
    for (const uid of [1, 0]) {
      if (uid) choose(uid);
      else childAt<UiList>(viewOf(Idx.HERO_PHANTOM_POPUP), 'list_item').selectedIndex = 0;
      click(Idx.HERO_PHANTOM_POPUP, 'btn_on');
      click(Idx.HERO_PHANTOM_POPUP, 'btn_removing');
    }
    expect([confirm(), sent]).toEqual(['', []]);
  });

  it('takes a card off and selects the row without a card', () => {
    deal([1, BRONZE, LEANDROS, 1]);
    open(1, 1);
    expect(pageOf(viewOf(Idx.HERO_PHANTOM_POPUP), 'c_state')).toBe(1);
    click(Idx.HERO_PHANTOM_POPUP, 'btn_removing');
    expect(sent).toEqual([
      [API.ProtoHero_CanHeroPhantomBodyReq, { heroUid: LEANDROS, trenchNum: 1, heroSkinId: 1, isPhantomBody: 0 }],
    ]);
    // The test plays the server's part: the card is free again, and the message with 0
    // (`Change.TAKE_OFF`) makes the popup forget the chosen uid. Page 1 of `c_num` means that no
    // card is chosen.
    deal([1, BRONZE]);
    GameEventManager.eventMsg(API.ProtoHero_CanHeroPhantomBodyReq, [0]);
    expect(pageOf(viewOf(Idx.HERO_PHANTOM_POPUP), 'c_num')).toBe(1);
  });
});

describe('making a card', () => {
  const view = () => viewOf(Idx.HERO_PHANTOM_MAKE);
  const press = (index: number) =>
    childAt(view(), 'list_item_choosed').event('clickitem', [rowOf(view(), 'list_item_choosed', index)]);
  const open = (...cards: Binding[]) => {
    deal(...cards);
    openPanel(Idx.HERO_PHANTOM_MAKE, { type: 0 });
    world.advance(50);
  };
  const chance = () => childAt(view(), 'btn_item0/text').text;
  const mayMake = () => (childAt(view(), 'btn_get') as { enabled: boolean }).enabled;

  it('takes two cards of one quality', () => {
    open([1, WINTER], [2, WINTER], [3, WINTER], [4, MOONLIT]);
    press(0);
    // `MOONLIT` has another quality than the chosen `WINTER`, so its row is grey and the tap adds
    // nothing.
    press(3);
    expect([mayMake(), rowOf(view(), 'list_item_choosed', 3).grayed]).toEqual([false, true]);
    press(1);
    // Both slots are full by now, so a third card of the right quality changes nothing.
    press(2);
    expect([mayMake(), chance()]).toEqual([true, TemplateReader.getLanguageById(212142, '40%')]);
    click(Idx.HERO_PHANTOM_MAKE, 'btn_item1');
    click(Idx.HERO_PHANTOM_MAKE, 'btn_item2');
    // With both slots empty no quality is fixed any more, and every card can be chosen again.
    expect([mayMake(), rowOf(view(), 'list_item_choosed', 3).grayed]).toEqual([false, false]);
  });

  it('sends the cards chosen at the tap after the clip or when the window closes, but never two requests at once', () => {
    open([1, WINTER], [2, WINTER], [3, WINTER]);
    press(0);
    press(1);
    click(Idx.HERO_PHANTOM_MAKE, 'btn_get');
    click(Idx.HERO_PHANTOM_MAKE, 'btn_get');
    // These taps come while the clip is playing. The request must still name cards 1 and 2, which
    // were chosen when the button was tapped.
    press(1);
    press(2);
    world.advance(1600);
    expect(sent).toEqual([[API.ProtoPlayer_PlayerActivatePhantomBodyReq, { phantomBodyId: [1, 2] }]]);
    // Pretends for one call that an earlier request is still unanswered, so this tap sends
    // nothing.
    vi.spyOn(Requests, 'isOpen').mockReturnValueOnce(true);
    click(Idx.HERO_PHANTOM_MAKE, 'btn_get');
    world.advance(1600);
    expect(sent).toHaveLength(1);
    click(Idx.HERO_PHANTOM_MAKE, 'btn_get');
    // Closing the window before the clip ends sends the request immediately. The time that passes
    // afterwards must not send it a second time.
    PanelManage.inst.hidePanel(Idx.HERO_PHANTOM_MAKE);
    expect(sent).toHaveLength(2);
    world.advance(1600);
    expect(sent).toHaveLength(2);
  });

  it('asks before it uses up a card that a hero wears', () => {
    open([1, WINTER, YUAN_LI, 1], [2, WINTER]);
    click(Idx.HERO_PHANTOM_MAKE, 'btn_show');
    press(0);
    press(1);
    click(Idx.HERO_PHANTOM_MAKE, 'btn_get');
    // Longer than the clip, which shows that the request waits for the answer and not just for the
    // clip.
    world.advance(1600);
    expect(sent).toEqual([]);
    expect(confirm()).toBe(TemplateReader.getLanguageById(212140));
    world.advance(1600);
    expect(sent).toHaveLength(1);
  });
});

it('changes the look of a troop group with a card that one of its heroes wears', () => {
  deal([1, BRONZE, LEANDROS, 1], [2, WINTER, YUAN_LI, 1], [3, MOONLIT]);
  const PIKEMEN = 101;
  HeroData.getHeroById(LEANDROS)!.itArmy = PIKEMEN;
  // Same form as in `deal`: card 3 is at place 1 of the troops. It was dealt without a wearer, so
  // it appears in the list for troops and not in that for heroes.
  CampData.inst.getCamp(PIKEMEN)!.phantomInfo = [`1,true,3,${MOONLIT}`];
  PlayerGroupsData.inst.put(
    Object.assign(decode('ProtoGroups.PlayerGroups', new Uint8Array()), { uid: 4, heroStr: `${LEANDROS},${YUAN_LI}` }),
  );
  openPanel(Idx.PHANTOM_SELECT, { groupUid: 4 });
  world.advance(50);
  const list = childAt(viewOf(Idx.PHANTOM_SELECT), 'lst_hero') as UiList;
  // The row "no card" and the cards of the two heroes make 3 rows. The group has no chosen card
  // yet, so row 0 is selected.
  expect([list.numItems, list.selectedIndex]).toEqual([3, 0]);
  const ofTroops = childAt(viewOf(Idx.PHANTOM_SELECT), 'lst_army') as UiList;
  expect(ofTroops.numItems, 'the row without a card, and the card of his troops').toBe(2);
  // Row 2 is the second card, as row 0 means "no card". The request therefore names card 2 for the
  // hero and 0, no card, for the troops.
  list.selectedIndex = 2;
  list.event('clickitem');
  click(Idx.PHANTOM_SELECT, 'btn_ok');
  expect(sent).toEqual([
    [API.ProtoGroups_GroupsUpdateShowPhantomBodyReq, { uid: 4, heroShowPhathomId: 2, armyShowPhathomId: 0 }],
  ]);
});
