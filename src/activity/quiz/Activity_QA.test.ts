/*
 * Runs the quiz window against replies passed straight to the `recv` methods of `ActivityQALogic`,
 * so no server is needed. The tests share one world: the second has no setup of its own and works
 * on the window that the first leaves open, so their order matters.
 */
import { expect, it } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { catchRequests } from '../../core/testing/sentRequests';
import { HeroId } from '../../core/testing/ids';
import { stage } from '../../engine/Stage';
import { CharData } from '../../player/CharData';
import { childAt, loadPanelCode, pageOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import '../register';
import { ActivityQALogic } from './ActivityQALogic';
import { runActivity } from '../testing/runActivity';

const QUIZ = 52;
const PANEL = PanelManageIdx.ACTIVITY_QA;

it('keeps the answer of a player near the center when the screen is rotated', async () => {
  await loadPanelCode();
  const world = startPanels();
  catchRequests();
  runActivity(QUIZ);
  stage.resize(1624, 750);
  openPanel(PANEL);
  const own = { playerUid: CharData.playerUid, name: 'You', defId: HeroId.LEANDROS, pos: '-0.05,-0.05' };
  ActivityQALogic.recvEnterResp({ players: [own] } as never);
  const chosen = () =>
    ['A', 'B', 'C', 'D'].filter((letter) =>
      pageOf(childAt(viewOf(PANEL), `com_section/com_answer${letter}`), 'c_state'),
    );
  // The quadrant is marked by `checkPos`, which runs in a frame and not when the reply arrives.
  world.advance(100);
  expect(chosen()).toEqual(['A']);
  // Positions are kept in pixels. In an arena as wide as the stage, x = 0.45 * 1624 = 730 would
  // lie right of the new middle, 667, if it were not scaled.
  stage.resize(1334, 1000);
  world.advance(100);
  expect(chosen()).toEqual(['A']);
});

it('keeps the question and updates the players after a lost connection, and when the window opens again', () => {
  const at = (playerUid: number, pos: string) => ({ playerUid, name: `${playerUid}`, defId: HeroId.LEANDROS, pos });
  const own = at(CharData.playerUid, '0.1,0.1');
  ActivityQALogic.recvEnterResp({ players: [own, at(901, '-0.2,-0.2'), at(902, '0,0')] } as never);
  // `enter` drops a question whose first `qdt` is before the start of the quiz, hence the current
  // time.
  ActivityQALogic.recvStateSysResp({
    questInfo: { id: 1, index: 3, qdt: [CharData.time], answers: [0, 1, 2, 3] },
  } as never);
  const quiz = ManageBasis.PanelManage.getPanelById(PANEL, false)!;
  quiz.socketReconnect();
  expect(ActivityQALogic.questInfo?.index).toBe(3);
  // `recvEnterResp` does not overwrite known players, so 901 gets his new place only because
  // `enter` has removed all others. Player 902 is not in the reply and stays away.
  ActivityQALogic.recvEnterResp({ players: [own, at(901, '0.3,0.3')] } as never);
  const others = Object.values(ActivityQALogic.playerDts).filter(({ playerUid }) => playerUid !== CharData.playerUid);
  expect(others.map(({ playerUid, x, y }) => [playerUid, x, y])).toEqual([[901, 0.3, 0.3]]);
  ManageBasis.PanelManage.hidePanel(PANEL);
  openPanel(PANEL);
  expect(ActivityQALogic.questInfo?.index).toBe(3);
});
