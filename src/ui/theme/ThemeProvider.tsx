/*
 * Holds the light or dark mode for the components below it and writes the matching tokens to the
 * document root as CSS variables. The mode is read once from storage after mounting, and a change
 * updates the state first and is then stored. Components read the result through the context,
 * while style sheets follow the variables.
 */
import { createContext, type ReactNode, use, useEffect, useLayoutEffect, useMemo, useState } from "react";
import { getSecret, setSecret } from "#src/store/session/secrets.ts";
import "./global.css";
import { darkTokens, lightTokens, type ThemeMode, type ThemeTokens, themeVariables } from "./tokens.ts";

const THEME_MODE_KEY = "tolmar.ui.themeMode";

interface Theme {
  mode: ThemeMode;
  t: ThemeTokens;
  setMode(mode: ThemeMode): void;
  toggle(): void;
}

const ThemeContext = createContext<Theme | null>(null);

export function useTheme(): Theme {
  const theme = use(ThemeContext);
  if (!theme) throw new Error("useTheme must be used inside ThemeProvider");
  return theme;
}

/** The look is a preference: failing to read or store it is never worth a message. */
const ignoreFailure = () => {};

function useStoredMode(): ThemeMode | null {
  const [stored, setStored] = useState<ThemeMode | null>(null);
  useEffect(() => {
    getSecret(THEME_MODE_KEY).then((value) => {
      // Anything else, such as a missing value, leaves the mode to the default.
      if (value === "light" || value === "dark") setStored(value);
    }, ignoreFailure);
  }, []);
  return stored;
}

export function ThemeProvider({ children }: { children: ReactNode }) {
  const stored = useStoredMode();
  const [chosen, setChosen] = useState<ThemeMode | null>(null);
  // A choice made here wins even when the stored value arrives later. Until either exists, the
  // mode is light.
  const mode = chosen ?? stored ?? "light";

  const theme = useMemo((): Theme => {
    const setMode = (next: ThemeMode) => {
      setChosen(next);
      setSecret(THEME_MODE_KEY, next).catch(ignoreFailure);
    };
    const toggle = () => setMode(mode === "light" ? "dark" : "light");
    return { mode, t: mode === "dark" ? darkTokens : lightTokens, setMode, toggle };
  }, [mode]);

  // A layout effect runs before the browser paints, so a switch never shows a frame with the old
  // colours.
  useLayoutEffect(() => {
    const root = document.documentElement;
    for (const [name, value] of themeVariables(theme.t)) root.style.setProperty(name, value);
    root.dataset.theme = theme.mode;
  }, [theme]);

  return <ThemeContext value={theme}>{children}</ThemeContext>;
}
