import { Agent } from './Agent';
import { KdTree } from './KdTree';
import { EPSILON, Simulator } from './Simulator';
import { Vector } from './Vector';

/** Collision avoidance for battles and for the crowds on the field map. */
export const RVO = { Simulator, Agent, KdTree, Vector, EPSILON, sqr: (a: number): number => a * a };
