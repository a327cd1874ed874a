import { ComPublicData } from '../../../core/ComPublicData';
import type { Reply } from '../../../proto/Proto';

/** Whose skill is described. For a hero whom the player is offered, the awakened form is always described as well. */
export enum SkillOf {
  OWNED_HERO,
  OFFERED_HERO,
}

export class HeroSkillTipsData extends ComPublicData {
  /** The skill to describe, as "kind:skill id:level:locked:position of the skill:hero id". */
  str = '';
  type = SkillOf.OWNED_HERO;
  /** Replaces the description of the skill. */
  desc = '';
}

/** A skill whose awakened form is shown. */
export class HeroUpSkillData extends ComPublicData {
  idx = 0;
  skillID = 0;
  skillLv = 0;
  heroID = 0;
}

export class HeroUpBothSkillData extends ComPublicData {
  id = 0;
}

/**
 * Names the hero (`heroId`), the position of the skill to exchange (`idx`), and the heroes who may take part
 * (`strHero`).
 */
export class HeroSkChangeParam extends ComPublicData {
  idx = 0;
  strHero = '';
  potential = 0;
  heroId = 0;
}

export class HeroSkChangeUpgradeParam extends ComPublicData {
  resp: Reply<'ProtoHero_HeroResonanceReq'> | null = null;
}
