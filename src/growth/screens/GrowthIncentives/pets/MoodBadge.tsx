/*
 * Shows a pet's mood as a small badge, taking label and tone from one table that the type makes
 * complete for each mood.
 */
import { StatusBadge, type StatusBadgeTone } from '#core/kit/StatusBadge.tsx';
import type { PetMood } from '../../../model/pet-growth.ts';

const LOOKS: Record<PetMood, { label: string; tone: StatusBadgeTone }> = {
  happy: { label: '活跃', tone: 'success' },
  normal: { label: '平稳', tone: 'muted' },
  sleepy: { label: '沉睡', tone: 'warning' },
};

export const MoodBadge = ({ mood }: { mood: PetMood }) => (
  <StatusBadge tone={LOOKS[mood].tone}>{LOOKS[mood].label}</StatusBadge>
);
