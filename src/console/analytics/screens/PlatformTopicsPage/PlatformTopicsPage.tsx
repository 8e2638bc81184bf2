export default function PlatformTopicsPage() {
  return null;
}
