import { ComFunConfig } from '../../core/ComFunConfig';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { beginUpgrade } from './beginUpgrade';
import { MASTER, SUMMONED } from './hunterRules';
import { InstanceGWLRLogic, type Monster } from './InstanceGWLRLogic';

const MASTER_AT_TEXT = 907032;
const MASTER_LEAVES_TEXT = 907033;
const CALL_MASTER_TEXT = 907009;
const LAST_LEVEL = 10;

/** What the area of the master shows. */
enum MasterState {
  /** The player must first reach the last level of the stage. */
  LATER,
  NO_SUMMONS,
  DUE,
  SUMMONED,
  /** The last stage has no master. */
  LAST_STAGE,
}

/** The master (boss) of the hunter's stage, whom he summons and beats to reach the next stage. */
export class HuntMaster {
  constructor(private readonly view: UiOf<'FuBen/ChapterMonster'>) {
    view.getChild('btn_upgrade').onClick(this, this.onClickUpgrade);
  }

  private get hunt() {
    return InstanceGWLRLogic.inst;
  }

  /** The master while he is on the field map. */
  private get summoned(): Monster | null {
    const master = this.hunt.monsterHunter[MASTER];
    return master?.status === SUMMONED ? master : null;
  }

  /** Shows whether the player can summon the master (boss) of his stage, or has already done so. */
  show(): void {
    const state = this.state();
    this.view.setPage('status', state);
    const button = this.view.getChild('btn_upgrade');
    const canSummonOrFight = state === MasterState.DUE || state === MasterState.SUMMONED;
    // Without a summon left today, a tap tells the player how to get more.
    button.enabled = canSummonOrFight || state === MasterState.NO_SUMMONS;
    button.setPage('c_due', canSummonOrFight);
    // Once the master is summoned, `showTime` shows when he leaves.
    if (state !== MasterState.SUMMONED) button.getChild('text_open').text = this.textFor(state);
  }

  private state(): MasterState {
    const { hunt } = this;
    const [stage] = hunt.getStageAndLevel();
    if (stage >= hunt.stages) return MasterState.LAST_STAGE;
    const isDue = hunt.isNeedUpgrade();
    if (!isDue) return MasterState.LATER;
    if (this.summoned) return MasterState.SUMMONED;
    return hunt.getSummonNum() ? MasterState.DUE : MasterState.NO_SUMMONS;
  }

  private textFor(state: MasterState): string {
    if (state === MasterState.LAST_STAGE) return '';
    if (state !== MasterState.LATER) return TemplateReader.getLanguageById(Text.SUMMON);
    const [stage] = this.hunt.getStageAndLevel();
    const lastLevel = TemplateReader.getTemplateById(TemplateReader.FBHUNTER, 100 * stage + LAST_LEVEL);
    return TemplateReader.getLanguageById2(MASTER_AT_TEXT, lastLevel?.name);
  }

  /** A summoned master leaves if he is not beaten in time. Shows the time left. */
  showTime(): void {
    if (!this.summoned) return;
    const secondsLeft = this.summoned.summonMonsterTime + numberSetting(Setting.HUNT_LASTS) - CharData.time;
    this.view.getChild('btn_upgrade').getChild('text_open').text = TemplateReader.getLanguageById2(
      MASTER_LEAVES_TEXT,
      ComFunConfig.frameTime(Math.max(0, secondsLeft)),
    );
  }

  /** Opens the window of the summoned master, or offers to summon him. */
  private onClickUpgrade(): void {
    if (this.summoned) {
      openPanel(PanelManageIdx.INSTANCE_GWLR_EXAM);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(CALL_MASTER_TEXT),
      okHandler: Callback.of(null, beginUpgrade, [MASTER]),
    });
  }
}
