import { GameDataConfig as Data } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { boxContents, choicesOf } from '../../ui/widgets/boxContents';
import { sortEntries } from '../../ui/widgets/rewardGrades';

const NO_HERO_TEXT = 110148;
const NO_TROOP_TEXT = 110151;
/** Values of `funid` of boxes that do not offer the same rewards to every player. */
const VISIBLE_HEROES_BOX = Data.ITEM_USE_FUNID_13;
const OWN_UNITS_BOX = Data.ITEM_USE_FUNID_14;

/** Rewards to choose from, each as "type:id:count", and the text to show if there are none. */
interface Choices {
  entries: string[];
  emptyText: TextId;
}

/** Rewards that can be chosen from a box, the best first. */
export function choicesOfItem(item: RowOf<'Item'>): Choices {
  const { entries, emptyText } = unsortedChoices(item);
  return { entries: sortEntries(entries), emptyText };
}

/**
 * Most boxes offer all rewards of their row in the table `CHOOSE_BOX`. Some offer only heroes whom the player can
 * already see in the game, others only heroes or troop types that he owns.
 */
function unsortedChoices(item: RowOf<'Item'>): Choices {
  switch (item.funid) {
    case VISIBLE_HEROES_BOX:
      return { entries: boxContents(item).entries, emptyText: NO_HERO_TEXT };
    case OWN_UNITS_BOX:
      return ownUnitsOfGrade(item.data);
    default:
      return { entries: choicesOf(item.data), emptyText: 0 };
  }
}

/** The player's own troop types ("armyquality:grade") or heroes (any other kind) of a grade. */
function ownUnitsOfGrade(data: string): Choices {
  const [kind, gradeText] = data.split(':');
  const grade = Number(gradeText);
  const { HeroData, CampData } = ManageBasis.classes;
  if (kind === 'armyquality') {
    const troops = CampData.inst.getArmyData().filter((troop) => troop.quality === grade);
    return { entries: troops.map(({ id }) => `${Data.COST_TYPE_ARMY}:${id}:1`), emptyText: NO_TROOP_TEXT };
  }
  const heroes = Object.values(HeroData.getHero()).filter(
    ({ id }) => Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential) === grade,
  );
  return { entries: heroes.map(({ id }) => `${Data.COST_TYPE_HERO}:${id}:1`), emptyText: NO_HERO_TEXT };
}
