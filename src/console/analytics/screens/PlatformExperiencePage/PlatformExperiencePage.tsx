export default function PlatformExperiencePage() {
  return null;
}
