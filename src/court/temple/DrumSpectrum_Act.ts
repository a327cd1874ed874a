import type { ComPublicData } from '../../core/ComPublicData';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Text } from '../../core/texts';
import { HeroData } from '../../hero/heroes/HeroData';
import { BagData } from '../../items/BagData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { ScoreOperation, unlockItemOf } from '../scoreRules';
import { unlockItemsNeeded, TempleData } from '../TempleData';
import { TempleLogic } from '../TempleLogic';
import { drawSkill, scoreIcon, scoreName, scoreSkill } from './lines';

const MAX_STAR = 5;
/** Page of a score's button on which it has no padlock. */
const UNLOCKED_PAGE = 2;

/** Unlocks a musical score with the items that belong to it. */
export class DrumSpectrum_Act extends QF_Window<'Temple/com_spectrumlock'> {
  private score = 0;

  constructor() {
    super('Temple/com_spectrumlock');
    this.view.getChild('btn_lock').onClick(this, this.unlock);
    this.view
      .getChild('com_bar')
      .getChild('btn_add')
      .onClick(this, () => openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: unlockItemOf(this.score) }));
  }

  /** Shows the score number `record.tab`, the items that unlock it, and the skill that it has with all its stars. */
  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const score = (this.score = record.tab - 1);
    const button = view.getChild('btn_spectrun');
    // Shows the picture of the score without its lock.
    button.setPage('c_lock', UNLOCKED_PAGE);
    button.title = scoreName(score);
    button.getChild('lod').url = scoreIcon(score);
    const bar = view.getChild('com_bar');
    ComSlot.setComSlot(
      bar.getChild('com_slot'),
      `${ComSlot.ITEM}:${unlockItemOf(score)}:${unlockItemsNeeded(score)}`,
      false,
    );
    // Shows how many of the items the player has.
    this.belongingsChanged();
    const skill = scoreSkill(score, MAX_STAR);
    drawSkill(view.getChild('com_skill').getChild('com_skill'), skill);
    view.getChild('com_skill').getChild('text_skill').text = HeroData.getSkillCommonDesc(skill, MAX_STAR);
    return true;
  }

  protected override belongingsChanged(): void {
    const { view, score } = this;
    view.setPage('c_lock', TempleData.canSpectrumAct(score));
    const progress = view.getChild('com_bar').getChild('bar_frag_long');
    progress.max = unlockItemsNeeded(score);
    progress.value = BagData.inst.getItemNum(unlockItemOf(score));
  }

  private unlock(): void {
    if (!TempleData.canSpectrumAct(this.score)) {
      prompt(Text.TOO_FEW_TO_UNLOCK);
      return;
    }
    TempleLogic.sendDrumSpectrumReq(this.score + 1, ScoreOperation.UNLOCK, 0);
    this.closeInterfaceAndRestore();
  }
}
