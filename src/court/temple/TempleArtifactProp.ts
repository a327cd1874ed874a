import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { attributesAt } from '../artifactLevels';
import { TempleArtifactLogic as Artifacts } from '../TempleArtifactLogic';
import { drawSum, readSum } from './lines';

type Sums = ReturnType<typeof Artifacts.transProp>;

/** Each country has its list, the text in place of a locked list, and its artifacts. */
const REGIONS = [
  ['lst_propRoma', 'text_noneRoma', [100, 400, 700]],
  ['lst_propEur', 'text_noneEur', [200, 500, 800]],
  ['lst_propAsia', 'text_noneAsia', [300, 600, 900]],
] as const;

/**
 * All attributes from the artifacts: those of their common level, and those for the heroes and troops of each country.
 */
export class TempleArtifactProp extends QF_Window<'Temple/com_GodWeaponProp'> {
  constructor() {
    super('Temple/com_GodWeaponProp');
  }

  /**
   * Lists the attributes from the artifacts' common level, and those for each country. A country's list is locked
   * until the player has unlocked its first artifact.
   */
  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    this.fill('lst_propSpirit', attributesAt(Artifacts.ArtiLv).map(readSum));
    for (const [list, lockedText, artifacts] of REGIONS) {
      const [firstArtifact] = artifacts;
      const hasFirstArtifact = CharData.lv >= Artifacts.getArtiLvById(firstArtifact);
      view.getChild(list).visible = hasFirstArtifact;
      view.getChild(lockedText).visible = !hasFirstArtifact;
      this.fill(list, Artifacts.getArenaArtifact(artifacts));
    }
    return true;
  }

  private fill(name: 'lst_propSpirit' | (typeof REGIONS)[number][0], sums: Sums): void {
    const list = this.view.getChild(name);
    list.setRenderer(this, (i: number, row: UiOf<'Temple/value_narrow'>) => drawSum(row, ...sums[i]));
    list.numItems = sums.length;
  }
}
