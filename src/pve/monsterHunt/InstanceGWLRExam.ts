/*
 * Shows the summoned master of the stage and lets the player go to him or call the legion. The
 * `master` getter looks him up in `InstanceGWLRLogic` on each use, so a state newly stored there
 * shows without an event. `onDisplay` fills in the fixed parts and starts the timer; `update` then
 * redraws what changes, and closes the window once the getter returns null.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { numberSetting } from '../../core/numberSetting';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { showEnemy } from '../figures';
import { callLegion } from './huntCalls';
import { MASTER, SUMMONED } from './hunterRules';
import { InstanceGWLRLogic, type Monster } from './InstanceGWLRLogic';

const WITHIN_TEXT = 907011;
const TIME_LEFT_TEXT = 907027;
const HELPS_TEXT = 105525;
const UPDATE_MS = 300;

/** Window with the master (boss) of a stage, while the player can fight him. */
export class InstanceGWLRExam extends QF_Window<'FuBen/ChapterExam'> {
  constructor() {
    super('FuBen/ChapterExam');
    // The master is looked up at the click, so a click after he has gone does nothing.
    this.view.getChild('btn_attack').onClick(this, () => this.master && InstanceGWLRLogic.goTo(this.master));
    this.view.getChild('btn_help').onClick(this, this.askForHelp);
  }

  /** Shows the summoned master: his figure, the rule for the player's team, the time to beat him, and the rewards. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const { master, view } = this;
    // Leaves before the timer starts, so no updates run without a master.
    if (!master) return false;
    super.onDisplay(record);
    const { name, npcLv, leader, dropItem } = master;
    showEnemy(view.getChild('com_heromask').getChild('lod_hero'), leader);
    view.getChild('text_monstername').text = name;
    view.getChild('text_monstelv').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + npcLv;
    view.getChild('text_limit').text =
      TemplateReader.getTemplateById(TemplateReader.FBHUNTER, InstanceGWLRLogic.inst.level)?.bantxt ?? '';
    // The setting is in seconds. Rounding up turns 90 seconds into 2 minutes.
    const minutesToBeat = Math.ceil(numberSetting(Setting.HUNT_LASTS) / 60);
    view.getChild('text_ask_time').text = TemplateReader.getLanguageById2(WITHIN_TEXT, minutesToBeat);
    fillRewards(view.getChild('lst_reward'), dropItem);
    timer.loop(UPDATE_MS, this, this.update);
    this.update();
    return true;
  }

  /** Updates the master's health, the time left, and how often the legion can still help. Closes when he has gone. */
  private update(): void {
    const { master, view } = this;
    if (!master) {
      this.closeWithPopups();
      return;
    }
    const { helpsAllowed } = InstanceGWLRLogic.inst;
    // Summoned at 1000 with 3600 seconds to beat him, he has 600 left at 4000.
    const secondsLeft = master.summonMonsterTime + numberSetting(Setting.HUNT_LASTS) - CharData.time;
    // The server sends the health in hundredths of a per cent.
    view.getChild('bar_hp').max = 100;
    view.getChild('bar_hp').value = Number(master.wildMonsterHPRate) / 100;
    // Past the deadline the time stays at zero, because the master's status closes the window, not
    // the clock.
    view.getChild('text_time').text = TemplateReader.getLanguageById2(
      TIME_LEFT_TEXT,
      ComFunConfig.frameTime(Math.max(0, secondsLeft)),
    );
    // With 3 helps allowed and 1 used, 2 remain.
    view.getChild('text_help').text = TemplateReader.getLanguageById2(
      HELPS_TEXT,
      Math.max(0, helpsAllowed - master.factionHelpNum),
      helpsAllowed,
    );
  }

  private askForHelp(): void {
    const { master } = this;
    if (!master) return;
    // The count is not raised here; it changes when a new state of the master is stored.
    if (master.factionHelpNum >= InstanceGWLRLogic.inst.helpsAllowed) prompt(Text.NO_HELPS_LEFT);
    else callLegion(master, master.name);
  }

  private get master(): Monster | null {
    // The entry may be missing, waiting or hunted; all three give null.
    const master = InstanceGWLRLogic.inst.monsterHunter[MASTER];
    return master?.status === SUMMONED ? master : null;
  }
}
