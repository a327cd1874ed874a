import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { WorldBossData } from '../../events/WorldBossData';
import type { ActivityInfo } from '../ActivityInfo';
import { WAITING } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import { type ActivityRow, firstRows } from '../activityRows';
import { type RowState, rowStates } from '../rowStates';

const THESE_GIVE_TEXT = 110154;
const TAP_TO_GO_TEXT = 110155;
/** Value of `type` for the task that is done at the world boss. */
const WORLD_BOSS = 1;

type TaskItem = UiOf<'Holiday/Com_bg.lst_mission_item'>;

/** Sorts finished tasks to the end. The others are sorted by their ids as texts, so 10 comes before 9. */
const byStatusAndId = (a: RowState, b: RowState): number =>
  a.status - b.status || (String(a.id) < String(b.id) ? -1 : 1);

/** Id of the festival's coin. All tasks bring this coin: their column `top` begins with "type:id:count". */
function coinOf(activity: ActivityInfo): string {
  const [firstReward = ''] = splitList(firstRows(activity)[0]?.top);
  return firstReward.split(':')[1];
}

/** Tasks that bring the coins of the festival, with buttons that lead to them. */
export class ActivityHolidayWelfare extends ActivityPage<'Holiday/Com_bg'> {
  constructor() {
    super('Holiday/Com_bg');
  }

  /** Shows which coin the tasks bring, and lists them. */
  refresh(activity: ActivityInfo): void {
    const { view } = this;
    const receivedTasks = rowStates(activity).filter(({ id }) => activity.mapItem.has(id));
    const tasks = receivedTasks.sort(byStatusAndId);
    view.getChild('img_bg').url = ResConfig.getUItemIconUrl(coinOf(activity));
    view.getChild('text_desc1').text = TemplateReader.getLanguageById(
      activity.temActivityDefine.param2 || THESE_GIVE_TEXT,
    );
    view.getChild('text_desc2').text = TemplateReader.getLanguageById(TAP_TO_GO_TEXT);
    const list = view.getChild('lst_mission');
    list.setRenderer(this, (index: number, item: TaskItem) => this.drawTask(item, tasks[index]));
    list.numItems = tasks.length;
  }

  /** Draws a task with the player's progress, and a button that leads to the place where it is done. */
  private drawTask(item: TaskItem, { id, row, status, count, goal }: RowState): void {
    const isFinished = status !== WAITING;
    const { RGB_C_ZiSeManZuLvColor: GREEN, RGB_C_JINGSHIHONGColor: RED } = GameDataConfig;
    // The same colours as for offers in the other sections of the festival: green while something is left, then red.
    const countText = ComFunConfig.frameColor(count, count < goal ? GREEN : RED);
    item.name = `task_${id}`;
    item.setPage('c_finish', isFinished);
    item.getChild('text_desc').text = ComFunConfig.formate(String(row.desc), countText, goal);
    const button = item.getChild('btn_move');
    button.offAll(this);
    button.onClick(this, () => goTo(row));
  }
}

/** Opens the place where a task is done, unless the player has not unlocked it or the world boss is away. */
function goTo({ fun, type, pl_id, pl_param }: ActivityRow): void {
  // `IsOpenEx` also shows a message if the game feature is locked.
  const isUnlocked = FunctionManage.inst.IsOpenEx(String(fun), true);
  if (!isUnlocked) return;
  const isBossHere = WorldBossData.inst.worldBossOpenId === WorldBossData.WMAPBoss;
  if (Number(type) === WORLD_BOSS && !isBossHere) {
    prompt(Text.BOSS_AWAY);
    return;
  }
  const { PanelManage } = ManageBasis;
  PanelManage.Jump(String(pl_id), String(pl_param), PanelManage.getPanelById(PanelManageIdx.ACTIVITY_HOLIDAY));
}
