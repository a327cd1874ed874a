import { chain } from '../../core/chain';
import { TemplateReader } from '../../core/TemplateReader';
import type { GuideRow } from './GuideLogic';
import { GuideType } from './GuideType';

/** The panels that are open stay. */
const UNTOUCHED = -1;
export const BATTLE_SCENE = 101;

export const rowOf = (step: number | string) => TemplateReader.getTemplateById(TemplateReader.GUIDE, step);

/** A step and all that follow it. */
export const stepsFrom = (step: number) => chain(rowOf(step), ({ next }) => rowOf(next));

/** The player shall tap what it points at. */
export const isPointing = ({ type }: GuideRow) => type === GuideType.GUIDE_MASK || type === GuideType.GUIDE_GET_COM;

/** It begins without windows. */
export const isOnMap = ({ scene }: GuideRow) => scene !== UNTOUCHED && scene !== BATTLE_SCENE;

/** It goes on in what the step before has opened. */
export const isInWindow = ({ scene }: GuideRow) => scene === UNTOUCHED;
