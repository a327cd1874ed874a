import { followChain } from '../../core/followChain';
import { TemplateReader } from '../../core/TemplateReader';
import type { GuideRow } from './GuideLogic';
import { GuideType } from './GuideType';

/** Value of the column `scene` for steps that do not close the open panels. */
const KEEPS_PANELS = -1;
export const BATTLE_SCENE = 101;

/** Value of the column `next` for the last step of a lesson. */
const LAST_STEP = -1;

export const rowOf = (step: number | string) => TemplateReader.getTemplateById(TemplateReader.GUIDE, step);

/** Whether the step exists and is followed by another one. */
export const hasNextStep = (step: number) => (rowOf(step)?.next ?? LAST_STEP) !== LAST_STEP;

/** A step and all steps after it. */
export const stepsFrom = (step: number) => followChain(rowOf(step), ({ next }) => rowOf(next));

/** Whether the player must tap the target of the step. */
export const isPointing = ({ type }: GuideRow) => type === GuideType.GUIDE_MASK || type === GuideType.GUIDE_GET_COM;

/** Whether all panels are closed before the step. */
export const isOnMap = ({ scene }: GuideRow) => scene !== KEEPS_PANELS && scene !== BATTLE_SCENE;

/** Whether the step takes place in a panel that an earlier step has opened. */
export const isInWindow = ({ scene }: GuideRow) => scene === KEEPS_PANELS;
