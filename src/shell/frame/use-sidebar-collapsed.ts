/*
 * Holds the collapsed state of the sidebar in React and mirrors each toggle to local storage,
 * where the next mount finds it.
 */
import { useState } from 'react';

const KEY = 'kelvo.navigation.v1.sidebar-collapsed';

function readCollapsed(): boolean {
  try {
    // Only the exact text "true" collapses it; a missing entry means expanded.
    return localStorage.getItem(KEY) === 'true';
  } catch {
    return false;
  }
}

export function useSidebarCollapsed(): [collapsed: boolean, toggle: () => void] {
  const [collapsed, setCollapsed] = useState(readCollapsed);
  function toggle(): void {
    setCollapsed(!collapsed);
    try {
      localStorage.setItem(KEY, String(!collapsed));
    } catch {
      // It holds until the page is reloaded.
    }
  }
  return [collapsed, toggle];
}
