import { ComPublicData } from '../../../core/ComPublicData';
import type { Reply } from '../../../proto/Proto';

export class HeroSkillTipsData extends ComPublicData {
  /** Kind, skill, level, whether it is locked, place and hero, joined by ":". */
  str = '';
  /** 0 a hero of the player, 1 of anybody else. */
  type = 0;
  /** Stands in place of the description. */
  desc = '';
}

/** A skill that will awaken. */
export class HeroUpSkillData extends ComPublicData {
  idx = 0;
  skillID = 0;
  skillLv = 0;
  heroID = 0;
}

export class HeroUpBothSkillData extends ComPublicData {
  id = 0;
}

/** Whose skill is to be exchanged, and with whom it may be. */
export class HeroSkChangeParam extends ComPublicData {
  idx = 0;
  strHero = '';
  potential = 0;
  heroId = 0;
}

export class HeroSkChangeUpgradeParam extends ComPublicData {
  resp: Reply<'ProtoHero_HeroResonanceReq'> | null = null;
}
