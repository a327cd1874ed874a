import { Agent } from './Agent';
import { KdTree } from './KdTree';
import { EPSILON, Simulator } from './Simulator';
import { Vector } from './Vector';

/** Collision avoidance: battles and the field map's crowds move with it. */
export const RVO = { Simulator, Agent, KdTree, Vector, EPSILON, sqr: (a: number): number => a * a };
