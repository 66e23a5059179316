import type { ReactNode } from 'react';
// What it knows about double taps counts on pages without layers too.
import '@/src/platform/pageLayers';

export const GestureRoot = ({ children }: { children: ReactNode }) => children;
