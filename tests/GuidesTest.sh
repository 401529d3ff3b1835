#!/usr/bin/env bash
# The links of the guides lead to files and headings that exist, and so do the guides that other files name.
set -euo pipefail
declare -A headings
missing=0

# Between slashes, and as links name them. What stands in fences is none.
headings_of() {
  sed '/^```/,/^```/d' "$1" | sed -n 's,^##* ,/,p' | tr 'A-Z \n' 'a-z\-/' | tr -cd 'a-z0-9_/-'
}

while IFS=: read -r guide link; do
  link=${link:2:-1} file=$guide heading=
  if [[ $link == http* ]]; then continue; fi
  if [[ $link != '#'* ]]; then file=${guide%/*}/${link%%#*}; fi
  if [[ $link == *'#'* ]]; then
    heading=${link#*#}
    if [ ! "${headings[$file]:-}" ]; then headings[$file]=$(headings_of "$file"); fi
  fi
  if ! [ -e "$file" ] || [[ $heading && ${headings[$file]} != *"/$heading/"* ]]; then
    echo "$guide: nothing is at $link"
    missing=1
  fi
done < <(grep -roH --include='*.md' ']([^) ]*)' ./README.md docs content tools)

while IFS=: read -r file guide; do
  [ -e "$guide" ] || { echo "$file: there is no $guide"; missing=1; }
done < <(grep -rIoHE 'docs/[a-z/-]+\.(md|service)' README.md run test docs content tools src tests bench cmake)
exit $missing
