import { QF_Window } from '../../../ui/framework/QF_Window';
import { HeroData } from '../../heroes/HeroData';
import { talentSums } from '../shared/talents';
import type { HeroTalentSkillPreShowData } from './talentRecords';

/** Attributes in the order of their rows. */
const SHOWN_ATTRIBUTES = ['atk', 'def', 'maxhp', 'hit', 'dodge', 'crit', 'decrit'] as const;

/** Lists the attributes that all talents of a hero give together. */
export class HeroTalentIntrPopup extends QF_Window<'Hero3/HeroTalentIntrPopup'> {
  constructor() {
    super('Hero3/HeroTalentIntrPopup');
    this.view.getChild('lst_talent').visible = false;
  }

  /** Shows what all activated talents of the hero add to each attribute. */
  override onDisplay(record: HeroTalentSkillPreShowData): boolean {
    const hero = HeroData.getHeroAttributes(record.heroID);
    if (!hero) return false;
    super.onDisplay(record);
    const sums = talentSums(hero);
    SHOWN_ATTRIBUTES.forEach(
      (key, row) => (this.view.getChild(`text${row as 0 | 1 | 2 | 3 | 4 | 5 | 6}`).text = `+${sums[key] ?? 0}`),
    );
    return true;
  }
}
