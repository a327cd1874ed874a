import { ManageBasis } from '../../../src/core/ManageBasis';
import { openPanel } from '../../../src/core/openPanel';
import { PanelManageIdx } from '../../../src/core/PanelManageIdx';
import { stage } from '../../../src/engine/Stage';
import type { UiList } from '../../../src/engine/ui/UiList';
import { LegionTab } from '../../../src/legion/legionPages';
import { PanelManage } from '../../../src/ui/framework/PanelManage';
import { legion } from '../../gallery/panels/legion';
import { withoutDrawing } from './frames';
import { pass, wait } from './scenes';

export interface Visit {
  /** Milliseconds to open the legion window at its list of members, when it has already been open before. */
  opens: number;
  /** Longest script time of a frame while the list scrolls from one end to the other. */
  longest: number;
}

const { LEGION_INFO_DLG } = PanelManageIdx;
const ROUNDS = 15;
const STEP = 40;
const FRAME = 1000 / 60;

const frame = () => {
  const start = performance.now();
  withoutDrawing(() => stage.frame(FRAME));
  return performance.now() - start;
};

function open(): number {
  const start = performance.now();
  openPanel(LEGION_INFO_DLG, { tab: LegionTab.MEMBERS });
  frame();
  return performance.now() - start;
}

/**
 * Measures the legion window with a list of `count` members. The client sends no requests, so that no reply changes
 * the list.
 */
export async function visit(count: number): Promise<Visit> {
  ManageBasis.GameSocket.sendMsg = () => false;
  legion(count);
  open();
  while (!PanelManage.inst.IsPanelShow(LEGION_INFO_DLG)) await wait(50);
  await pass(3000);
  const dialog = PanelManage.inst.getPanelById(LEGION_INFO_DLG)!;
  const page = dialog.view.findChild('com_member') as unknown as { getChildAt(index: number): typeof dialog };
  const { view } = page.getChildAt(0);
  view.setPage('c_tab', 1);
  const times = Array.from({ length: ROUNDS }, () => {
    PanelManage.inst.hidePanel(LEGION_INFO_DLG);
    frame();
    return open();
  });
  const pane = (view.findChild('list_content') as UiList).scrollPane!;
  let longest = 0;
  for (let y = 0; y < count * 74; y += STEP) {
    pane.scrollTo(0, y);
    longest = Math.max(longest, frame());
  }
  PanelManage.inst.hidePanel(LEGION_INFO_DLG);
  return { opens: times.sort((a, b) => a - b)[ROUNDS >> 1], longest };
}
