/*
 * Checks how mails travel from the server's messages to the windows, and how links to map cells
 * open. The tests hand replies and pushes straight to `MailLogic`, then read the result from its
 * data or from panels that run in a headless world. Requests of the code end up in `sent` and
 * attack bubbles in `bubbles`; both are emptied before each test. Fakes that a test puts on
 * `ManageBasis` and other shared objects are not undone there, so a new test must set up what it
 * relies on.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { UiInput } from '../engine/ui/UiInput';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { DynastyLogic } from '../court/DynastyLogic';
import type { Callback } from '../engine/Callback';
import type { World } from '../engine/testing/headless';
import '../fieldmap/register';
import { TiledResouMap } from '../fieldmap/ground/TiledResouMap';
import { CharData } from '../player/CharData';
import { LegionData } from '../legion/LegionData';
import type { LegionMemberData } from '../legion/LegionMemberData';
import { decode, Proto } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import {
  childAt,
  isShown,
  loadPanelCode,
  pageOf,
  rowOf,
  startPanels,
  table,
  viewOf,
} from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import { followMapLink } from './followMapLink';
import { MailLogic } from './MailLogic';
import './mailRegister';
import { WriteTo } from './mailRecords';
import { mailText, mailTitle } from './mailText';
import { connection, sent } from '../core/testing/sentRequests';
import { partOf } from '../core/testing/partOf';

const { API } = Proto;
/**
 * In seconds. `receiveTime` is a bigint in milliseconds, hence `BigInt(NOW) * 1000n`, while
 * `claimUntil` takes this number as it is. One expected text contains this moment as a UTC time
 * and must change along with it.
 */
const NOW = 1_700_000_000;
/**
 * Kinds of mail: `mailType` in a push, `type` in a list or request. Kind 2 has no constant here,
 * but it is requested like the others.
 */
const REPORTS = 0;
const PERSONAL = 1;
const SYSTEM = 3;
const ATTACKED = 1002;
const PLACE_OF_SERVER = 1120;
const bubbles: unknown[] = [];
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  // A mail refers to these rows by `mailDefId`. The placeholders {s1} and {s2} are filled from the
  // mail's own title and content.
  world = startPanels({
    MailTemplate: table(
      'id title content tab2',
      [ATTACKED, '{s1} attacked', 'At {s2}: {s1}.', 12],
      [PLACE_OF_SERVER, '{s1}: your prize', '', 0],
      [1003, 'Back', '', 3],
    ),
  });
  // Stops the server's clock, so that claim times and the start and end of a war can be compared
  // with `NOW` exactly.
  vi.spyOn(CharData, 'getCurServerTime').mockReturnValue(NOW);
  ManageBasis.GameSocket = connection;
  GameEventManager.on(GameEventType.BATTLE_MAIL_TIPS, null, (tip: unknown) => bubbles.push(tip));
});

beforeEach(() => {
  Requests.clearData();
  MailLogic.clearData();
  // Shortens the arrays instead of replacing them, because the listener above and the fake
  // connection keep adding to the same ones.
  sent.length = bubbles.length = 0;
  connection.connected = true;
});

/**
 * Zero bytes decode to a message without any field set, so a test names only what matters to it.
 * By default the mail is already read and arrived at `NOW`; `fields` come last and override this.
 */
function mail(mailUid: number, fields: object = {}) {
  return Object.assign(
    decode('ProtoMail.Mail', new Uint8Array()),
    { mailUid, receiveTime: BigInt(NOW) * 1000n, readStatus: 1 },
    fields,
  );
}

/**
 * Delivers each mail in a push of its own. Operation 0 adds a mail or replaces the one with the
 * same uid; operation 1, used in the first test, removes it.
 */
const push = (mailType: number, ...mails: ReturnType<typeof mail>[]) =>
  mails.forEach((one) => MailLogic.recvPushMail({ mail: one, mailType, operateType: 0 }));
const uids = (kind: number, subTab = 0) => MailLogic.data.getInfoArray(kind, subTab).map(({ nMailUID }) => nMailUID);

it('lists each mail once, the newest first', () => {
  push(SYSTEM, mail(1), mail(3), mail(2, { receiveTime: BigInt(NOW + 9) * 1000n }), mail(1, { readStatus: 0 }));
  // Mail 2 is nine seconds newer. Mails 3 and 1 have the same time, so the higher uid goes first.
  // The second copy of mail 1 is the only unread one: the red dot shows that it has replaced the
  // first copy.
  expect([uids(SYSTEM), MailLogic.isShowRedDot(SYSTEM), MailLogic.isShowRedDot(PERSONAL)]).toEqual([
    [2, 3, 1],
    true,
    false,
  ]);
  MailLogic.recvPushMail({ mail: mail(3), mailType: SYSTEM, operateType: 1 });
  expect(uids(SYSTEM)).toEqual([2, 1]);
});

it('shows colours and links in mails of the game, but plain text in mails of players', () => {
  const content = "[color=#27c45b]Come[/color] <a href='2:12,30'>here</a>";
  push(SYSTEM, mail(1, { content }), mail(2, { content, senderUid: 21n }));
  // The only difference between the mails is `senderUid`. Without a sender the markup must come
  // through untouched; with one, the text must differ from it.
  expect([1, 2].map((uid) => mailText(MailLogic.data.getInfoByID(uid)!) === content)).toEqual([true, false]);
});

it('requests all mails after every connection, at once if the mailbox opens', () => {
  MailLogic.receiveLogin();
  MailLogic.sendInitMsg();
  MailLogic.sendInitMsg();
  // One request for each kind, although `sendInitMsg` was called twice.
  expect(sent.map(([, { type }]) => type)).toEqual([0, 1, 2, 3]);
  sent.length = 0;
  // A new connection makes the lists due again. This time nothing calls `sendInitMsg`: the
  // requests must go out by themselves as time passes.
  GameEventManager.event(GameEventType.LOGIN_REGISTER_SUCCESS);
  world.advance(10_000);
  expect(sent).toHaveLength(4);
});

it('shows the bubble of an attack once', () => {
  const attack = (uid: number, readStatus = 0) => mail(uid, { mailDefId: ATTACKED, readStatus });
  const list = () =>
    MailLogic.recvGetInfo(
      partOf({
        type: REPORTS,
        mails: [attack(1), attack(2, 1), mail(3, { mailDefId: 1003, readStatus: 0 })],
      }),
    );
  list();
  // Mail 2 is already read and mail 3 has another template, which leaves only mail 1 for the
  // bubble.
  expect(bubbles).toEqual([{ tipsType: 1, aryId: [1] }]);
  MailLogic.hideBubble({ tipsType: 1, aryId: [1] });
  // The server sends the same list again, with mail 1 still unread. Its bubble was hidden and must
  // not return.
  list();
  push(REPORTS, mail(4, { mailDefId: 1003, readStatus: 0 }));
  expect(bubbles).toHaveLength(1);
  push(REPORTS, attack(5));
  expect([bubbles.at(-1), uids(REPORTS, 2), uids(REPORTS, 3)]).toEqual([
    { tipsType: 1, aryId: [5] },
    [5, 2, 1],
    [4, 3],
  ]);
});

it('opens the kind with unread mails, and opens a mail', () => {
  push(
    PERSONAL,
    mail(7, {
      readStatus: 0,
      mailTitle: 'Hello',
      content: 'One\\nTwo',
      senderName: 'Kenji',
      senderUid: 12n,
      attachmentStatus: 2,
    }),
  );
  openPanel(Idx.MAIL_WND);
  world.advance(50);
  const box = viewOf(Idx.MAIL_WND);
  // The mailbox opens on page 1, `PERSONAL`, since the only unread mail is there.
  expect([
    pageOf(box, 'c_kind'),
    childAt(rowOf(box, 'list_content', 0), 'text_title').text,
    (childAt(box, 'btn_receive') as { enabled: boolean }).enabled,
  ]).toEqual([1, 'Hello', true]);
  rowOf(box, 'list_content', 0).dispatch('click');
  const letter = viewOf(Idx.MAIL_DES_WND);
  // The content holds a backslash and an "n" as two characters, which the letter must show as a
  // line break.
  expect([sent.at(-1)?.[0], pageOf(letter, 'c_state'), childAt(letter, 'com_content/text_content').text]).toEqual([
    API.ProtoMail_MailGetOneMailDetailInfoReq,
    3,
    'One\nTwo',
  ]);
  childAt(letter, 'btn_write_mail').dispatch('click');
  expect([isShown(Idx.MAIL_DES_WND), childAt(viewOf(Idx.MAIL_WRITE_WND), 'text_name').text]).toEqual([false, 'Kenji']);
});

it('fills templates, and claims the rewards of a mail once', () => {
  push(
    SYSTEM,
    mail(8, {
      mailDefId: ATTACKED,
      mailTitle: 'Marcus',
      content: 'Marcus,Oakford',
      attachmentStatus: 2,
      claimUntil: NOW,
    }),
  );
  openPanel(Idx.MAIL_DES_WND, { mailID: 8 });
  const letter = viewOf(Idx.MAIL_DES_WND);
  expect([
    childAt(letter, 'text_title').text,
    childAt(letter, 'com_content/text_content').text,
    pageOf(letter, 'c_state'),
  ]).toEqual(['Marcus attacked', 'At Oakford: Marcus.\n\nYou can claim this until 2023-11-14 22:13.', 2]);
  // Uid 99 belongs to no mail and must be skipped without harm to mail 8. The open letter has to
  // update by itself: its page changes and the line about the claim time disappears.
  MailLogic.recvReceiveAllReward({ items: [], ids: [8, 99] });
  expect([pageOf(letter, 'c_state'), MailLogic.isShowRedDot()]).toEqual([1, false]);
  expect(childAt(letter, 'com_content/text_content').text).toBe('At Oakford: Marcus.');
  expect(openPanel(Idx.MAIL_DES_WND, { mailID: 99 })).toBe(false);
});

it("uses the player's name for his server, but keeps the same name of another player", () => {
  CrossServerLogic.inst.mapServerInfo = { [CharData.m_nServerID]: '1|Riverlands|1:2' };
  ManageBasis.classes.LoginLogic = partOf({ selectServer: { name: 'Northwood' } });
  const titles = [PLACE_OF_SERVER, ATTACKED].map((mailDefId, i) => {
    push(SYSTEM, mail(i, { mailDefId, mailTitle: 'Riverlands' }));
    return mailTitle(MailLogic.data.getInfoByID(i)!);
  });
  // Both mails carry the same name. Only the template whose placeholder stands for a server may
  // swap it for the name in `selectServer`.
  expect(titles).toEqual(['Northwood: your prize', 'Riverlands attacked']);
});

it('sends a mail to selected members and keeps its text in the window until it has arrived', () => {
  LegionData.inst.m_aryMember = [
    { m_nUID: CharData.playerUid, m_strName: 'Me' },
    { m_nUID: 21, m_strName: 'Wulf' },
    { m_nUID: 22, m_strName: 'Anneke' },
  ] as LegionMemberData[];
  openPanel(Idx.MAIL_WRITE_WND, { type: WriteTo.MEMBERS });
  world.advance(50);
  const view = viewOf(Idx.MAIL_WRITE_WND);
  const text = childAt<UiInput>(view, 'com_content_input/input_content');
  const send = childAt(view, 'btn_ok') as { enabled: boolean; dispatch(type: string): void };
  text.write('Meet me');
  expect(send.enabled).toBe(false);
  childAt(view, 'btn_select').dispatch('click');
  world.advance(50);
  const picker = viewOf(Idx.MAIL_MEMBER_WND);
  // The picker leaves out the player himself, and its order differs from that of `m_aryMember`.
  expect([0, 1].map((row) => childAt(rowOf(picker, 'list_content', row), 'text_name').text)).toEqual([
    'Anneke',
    'Wulf',
  ]);
  for (const row of [0, 1]) rowOf(picker, 'list_content', row).dispatch('click');
  childAt(picker, 'btn_ok').dispatch('click');
  expect(send.enabled).toBe(true);
  // Anneke leaves the legion and must not receive the mail.
  LegionData.inst.m_aryMember.pop();
  GameEventManager.event(GameEventType.LEGION_MEMBER);
  text.write('  ');
  expect(send.enabled).toBe(false);
  text.write('Meet me');
  sent.length = 0;
  // The connection is lost before the reply arrives, and a battle closes the window. The text must be kept.
  send.dispatch('click');
  send.dispatch('click');
  // The second click must not send the mail again while the first request is unanswered.
  expect(sent).toHaveLength(1);
  Requests._lost();
  expect(isShown(Idx.MAIL_WRITE_WND)).toBe(true);
  ManageBasis.PanelManage.hidePanel(Idx.MAIL_WRITE_WND);
  const { m_nID } = LegionData.inst;
  // The draft belongs to a legion. Opening the window for another legion first shows that this
  // neither reveals the draft nor discards it; the second round also restores `m_nID`.
  for (const [legion, draft] of [
    [m_nID + 1, ''],
    [m_nID, 'Meet me'],
  ] as const) {
    LegionData.inst.m_nID = legion;
    openPanel(Idx.MAIL_WRITE_WND, { type: WriteTo.MEMBERS });
    expect([text.text, send.enabled]).toEqual([draft, !!draft]);
  }
  send.dispatch('click');
  // Only member 21 is left of the two selected, and the empty title is replaced by a default.
  expect(sent.at(-1)).toEqual([
    API.ProtoMail_MailWriteMailReq,
    { playerUid: [21], mailTitle: 'No title', mailContent: 'Meet me', type: PERSONAL },
  ]);
  // Only the reply is lost, and the server repeats it. The player has continued to write.
  text.write('Meet me at noon');
  Requests._lost();
  // A function, because `sent.length` must be read anew for each reply.
  const arrives = () => Requests._received(API.ProtoMail_MailWriteMailReq, sent.length, 1, MailLogic.recvWriteMail);
  arrives();
  // The reply confirms "Meet me", but the input has changed since, so the window stays open with
  // the newer text. Once the reply matches the input, the window closes and the draft is gone.
  expect([isShown(Idx.MAIL_WRITE_WND), text.text]).toEqual([true, 'Meet me at noon']);
  send.dispatch('click');
  arrives();
  expect(isShown(Idx.MAIL_WRITE_WND)).toBe(false);
  openPanel(Idx.MAIL_WRITE_WND, { type: WriteTo.MEMBERS });
  expect(text.text).toBe('');
});

// `expected` lists the scene, then x and y. "0:120" has one coordinate, so the scene opens without
// a jump. Map 2 exists but has no running war, and map 9 is above the highest number; neither
// changes the scene.
it.each([
  ['a cell of the resource map', '0:120,88', [SceneType.RMAP, 120, 88]],
  ['half a cell', '0:120', [SceneType.RMAP]],
  ['a contest that does not take place', '2:3,4', []],
  ['a map that there is not', '9:3,4', []],
])('opens a link to %s', (_what, target, expected) => {
  const went: number[] = [];
  vi.spyOn(FunctionManage.inst, 'IsOpenAndPrompt').mockReturnValue(true);
  vi.spyOn(TiledResouMap, 'MapJumpToCoordinatePoint').mockImplementation((x, y) => void went.push(x, y));
  ManageBasis.SceneManage = {
    CurrSceneID: SceneType.HOME,
    // Runs the callback at once, as if the scene had loaded, so the cell is recorded right after
    // the scene.
    changeScene: (id: number, _force: boolean, ready: Callback) => [went.push(id), ready.run()],
  } as never;
  followMapLink(target);
  expect(went).toEqual(expected);
});

it('opens a link to the map of a season, which has no groups', () => {
  const went: unknown[] = [];
  // Only the activity of the season exists. Asking for the ordinary king war would give null, and
  // no link would open.
  vi.spyOn(ActivityLogic.inst, 'getDataByDefineType').mockImplementation((type) =>
    type === ActivityDefineType.CROSSSERVICE ? partOf({ activityId: 1 }) : null,
  );
  vi.spyOn(ActivityLogic.inst, 'isStart').mockReturnValue(true);
  vi.spyOn(DynastyLogic.inst, 'getStarTime').mockReturnValue(NOW - 1);
  vi.spyOn(DynastyLogic.inst, 'getEndTime').mockReturnValue(NOW + 1);
  vi.spyOn(TiledResouMap, 'MapJumpToCoordinatePoint').mockImplementation((x, y) => void went.push(x, y));
  ManageBasis.CrossServerLogic = partOf({ isCrossService: () => true });
  ManageBasis.classes.HegemonyScene = partOf({ inst: { setMapType: (map: number) => went.push(map) } });
  ManageBasis.SceneManage = { changeScene: (_id: number, _force: boolean, ready: Callback) => ready.run() } as never;
  followMapLink('2:3,4');
  followMapLink('1:3,4');
  // During a season all players fight on map 1. The link to map 2 therefore records nothing, and
  // the link to map 1 records the map and then the cell 3, 4.
  expect(went).toEqual([1, 3, 4]);
});
